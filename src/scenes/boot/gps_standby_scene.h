// The scene between the boot sequence and the title screen. It lasts about a second, while the screen fades
// to black. The phone may ask for permission to use the player's location.
#pragma once

#include "app/location/fetch_location_delegate.h"
#include "app/scene/zq_base_scene.h"

class GpsStandbyScene : public ZQBaseScene<GpsStandbyScene>,
                        public LocationFetch::Listener,
                        public FetchLocationDelegate<GpsStandbyScene> {
public:
    // Set if the title screen should move on without waiting for a tap. Passed on to TitleScene::sSkipFlag3.
    static inline bool sSkipFlag2 = false;

    void initScene() override;
    void update(float seconds) override;
    // Restarts the scene's sequence, because the phone's permission dialog may have sent the game to the
    // background.
    void callBackForApplicationDidEnterBackground() override { enterState(State::kRestartWait); }
    void recieveGeoLocationEvent(LocationFetch::Event, Location*, Location*) override {}

private:
    enum class State { kRestartWait, kStandby, kStandbyWait, kNextScene };

    void enterState(State state);
    void wait(float seconds, State then);
    void gpsStandby();
    void nextScene();

    State mStandbyState = State::kStandby;
    float mElapsed = 0;
};
