#include "scenes/boot/gps_standby_scene.h"

#include <utility>

#include "app/loading/night_view.h"
#include "engine/scene/interval_actions.h"
#include "scenes/boot/title/title_scene.h"

namespace {

constexpr float kWaitSeconds = 1;

}  // namespace

void GpsStandbyScene::initScene() {
    addChild(ColorLayer::create({0, 0, 0, 255}));
    // Fade to black, because the title movie starts with a black screen.
    addNightView(this)->runAction(engine::FadeOut::create(kWaitSeconds));
    scheduleUpdate();
}

void GpsStandbyScene::update(float seconds) {
    switch (mStandbyState) {
        case State::kRestartWait:
            return wait(seconds, State::kStandby);
        case State::kStandby:
            return gpsStandby();
        case State::kStandbyWait:
            return wait(seconds, State::kNextScene);
        case State::kNextScene:
            return nextScene();
    }
}

void GpsStandbyScene::enterState(State state) {
    mStandbyState = state;
    mElapsed = 0;
}

void GpsStandbyScene::wait(float seconds, State then) {
    mElapsed += seconds;
    if (mElapsed > kWaitSeconds) enterState(then);
}

void GpsStandbyScene::gpsStandby() {
    startFetchLocation();
    enterState(State::kStandbyWait);
}

void GpsStandbyScene::nextScene() {
    if (std::exchange(sSkipFlag2, false)) TitleScene::sSkipFlag3 = true;
    replaceScene<TitleScene>();
}

SCENE_DOOR(GpsStandbyScene)
