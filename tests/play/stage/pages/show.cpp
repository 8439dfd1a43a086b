#include <string_view>

#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/ui/slider.h"
#include "framework/media/spritestudio/player.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

// A page that plays two animations from the stage's archive, with controls for speed, direction, pause and
// restart.
class ShowPage : public Page, private SSPlayerDelegate {
    void build() override {
        juggler_ = play("show_juggler.ssba", kMiddle - 67);
        box_ = play("show_surprise.ssba", kMiddle + 67);
        if (!juggler_ || !box_) return;
        box_->addDelegate(this);
        counted_ = add(text("", 15, kOrange), kMiddle, 200);
        count();

        caption({"Speed", "ความเร็ว"}, 164);
        speed_ = Slider::create("stage_track.png", "stage_progress.png", "stage_thumb.png");
        if (!speed_) return;
        speed_->setMaximumValue(3);
        speed_->setMinimumValue(0.2f);
        speed_->setValue(1);
        speed_->addHandler({this, &ShowPage::changeSpeed});
        speed_->setScale(0.75f);
        add(speed_, 190, 164);

        caption({"Backwards", "ย้อนกลับ"}, 110);
        backwards_ = onOff(false, {this, &ShowPage::turnRound});
        backwards_->setPosition(140, 110);
        MenuItem* const again = button(translate({"Again", "เริ่มใหม่"}), {94, 42},
                                       {this, &ShowPage::beginAgain}, ButtonStyle::Calm);
        again->setPosition(230, 110);
        pause_ = button(translate({"Pause", "หยุดพัก"}), {124, 44}, {this, &ShowPage::pause});
        go_ = button(translate({"Go on", "เล่นต่อ"}), {124, 44}, {this, &ShowPage::resume});
        pause_->setPosition(kMiddle - 67, 46);
        go_->setPosition(kMiddle + 67, 46);
        go_->setEnabled(false);
        addChild(menu({backwards_, again, pause_, go_}));
    }

    SSPlayer* play(const char* animation, float x) {
        constexpr Size kTile{126, 184};
        constexpr float kMiddleY = 312;
        add(stretched("stage_tile.png", kTile), x - kTile.width / 2, kMiddleY - kTile.height / 2);
        SSPlayer* const player = SSPlayer::create(animation, nullptr, 0);
        if (!player) return nullptr;
        player->play();
        return add(player, x, kMiddleY);
    }

    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override {
        const char* const what = args->getUserData()->text;
        if (!what || std::string_view(what) != "surprise") return;
        ++surprises_;
        count();
        playSound("stage_cheer.ogg");
        constexpr const char* kPictures[] = {"stage_star.png", "stage_apple.png", "stage_mango.png",
                                             "stage_plum.png", "stage_lime.png",  "stage_berry.png"};
        const Point from = player->getPosition() + Point{0, -22};
        for (int i = 0; i < 5; ++i) {
            Sprite* const thing = Sprite::create(kPictures[(surprises_ + i) % std::size(kPictures)]);
            if (!thing) return;
            thing->setScale(0.2f);
            add(thing, from.x, from.y);
            const float aside = float(i - 2);
            thing->runAction(ScaleTo::create(0.3f, 0.6f));
            thing->runAction(RotateBy::create(1, aside * 140));
            thing->runAction(Sequence::create({JumpTo::create(0.8f, from + Point{aside * 32, -40}, 100, 1),
                                               FadeOut::create(0.2f), RemoveSelf::create()}));
        }
    }
    void count() {
        counted_->setString((translate({"Surprises: ", "เซอร์ไพรส์: "}) + std::to_string(surprises_)).c_str());
    }

    template <class Act>
    void both(Act act) {
        act(juggler_);
        act(box_);
    }
    void setStep() {
        const float step = speed_->getValue() * (backwards_->getSelectedIndex() == 1 ? -1.0f : 1.0f);
        both([step](SSPlayer* player) { player->setStep(step); });
    }
    void changeSpeed(Object*, ControlEvent) { setStep(); }
    void turnRound(Object*) { setStep(); }
    void beginAgain(Object*) {
        both([](SSPlayer* player) { player->head(); });
    }
    void pause(Object*) {
        both([](SSPlayer* player) { player->pause(); });
        showPlaying(false);
    }
    void resume(Object*) {
        both([](SSPlayer* player) { player->play(); });
        showPlaying(true);
    }
    void showPlaying(bool playing) {
        pause_->setEnabled(playing);
        go_->setEnabled(!playing);
    }

    SSPlayer *juggler_ = nullptr, *box_ = nullptr;
    TextLabel* counted_ = nullptr;
    Slider* speed_ = nullptr;
    MenuItemToggle* backwards_ = nullptr;
    MenuItem *pause_ = nullptr, *go_ = nullptr;
    int surprises_ = 0;
};

const PageEntry entry{120, {"The show", "การแสดง"}, makePage<ShowPage>};

}  // namespace
}  // namespace stage
