#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/ui/slider.h"
#include "framework/media/sound/qx_sound_player.h"
#include "framework/media/sound/sound_mediator.h"
#include "play/stage/media.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;
using tamselApp::sound::QXSoundMediator;
using tamselApp::sound::QXSoundPlayer;
using tamselApp::util::QXScheduler;

struct Tune {
    const char* file;
    Words name;
    float sway;  // seconds from one side to the other
};
constexpr Tune kMorning{"show_morning.ogg", {"A morning walk", "เดินเล่นยามเช้า"}, 0.5f};
constexpr Tune kEvening{"show_evening.ogg", {"An evening waltz", "วอลทซ์ยามเย็น"}, 1.26f};

// A page that plays music. The previous tune fades out before the next one fades in.
class MusicPage : public Page, private tamselApp::util::IQXScheduleEventListener {
    void build() override {
        pip_ = Sprite::create("stage_pip.png");
        if (!pip_) return;
        pip_->setAnchorPoint({0.5f, 0});
        add(pip_, kMiddle, 300);
        title_ =
            add(text(translate({"Which tune would you like?", "อยากฟังเพลงไหน"}), 15, kOrange), kMiddle, 280);
        MenuItem* const morning =
            button(translate({"Morning", "ยามเช้า"}), {124, 44}, {this, &MusicPage::playMorning});
        MenuItem* const evening =
            button(translate({"Evening", "ยามเย็น"}), {124, 44}, {this, &MusicPage::playEvening});
        morning->setPosition(kMiddle - 67, 238);
        evening->setPosition(kMiddle + 67, 238);

        caption({"Volume", "ความดัง"}, 186);
        volume_ = Slider::create("stage_track.png", "stage_progress.png", "stage_thumb.png");
        if (!volume_) return;
        volume_->setValue(0.8f);
        volume_->addHandler({this, &MusicPage::changeVolume});
        volume_->setScale(0.75f);
        add(volume_, 190, 186);
        caption({"Playing", "กำลังเล่น"}, 140);
        playing_ = onOff(false, {this, &MusicPage::updatePause});
        playing_->setEnabled(false);
        playing_->setPosition(140, 140);

        addChild(menu({morning, evening, playing_,
                       instrument("stage_bell.png", kMiddle - 84, {this, &MusicPage::ring}),
                       instrument("stage_frog.png", kMiddle, {this, &MusicPage::croak}),
                       instrument("stage_drum.png", kMiddle + 84, {this, &MusicPage::drum})}));
    }

    MenuItem* instrument(const char* picture, float x, MenuItem::Handler handler) {
        constexpr float kY = 62;
        const Size size{76, 76};
        add(stretched("stage_tile.png", size), x - size.width / 2, kY - size.height / 2);
        Sprite* const normal = Sprite::create(picture);
        Sprite* const pressed = Sprite::create(picture);
        if (pressed) pressed->setColor({205, 215, 225});
        MenuItem* const item = MenuItemSprite::create(normal, pressed, nullptr, handler);
        item->setPosition(x, kY);
        return item;
    }
    static void sound(const char* effect) { QXSoundPlayer::instance().playBuffer(effect, 1, false, false); }
    void ring(Object*) { sound("show_bell.ogg"); }
    void croak(Object*) { sound("show_frog.ogg"); }
    void drum(Object*) { sound("show_drum.ogg"); }

    // ---- Music

    void playMorning(Object*) { choose(kMorning); }
    void playEvening(Object*) { choose(kEvening); }
    void choose(const Tune& tune) {
        if (playing_->getSelectedIndex() == 0) {
            playing_->setSelectedIndex(1);
            setSoundPaused(false);
        }
        playing_->setEnabled(true);
        const Tune* const before = std::exchange(tune_, &tune);
        if (before == tune_) return dance();
        title_->setString(translate(tune.name).c_str());
        dance();
        if (isFadingOut_) return;
        isFadingOut_ = before != nullptr;
        if (isFadingOut_)
            startFade([] { return QXSoundMediator::instance().fadeOutBGM(0, kFadeSeconds, false); });
        else
            begin();
    }
    void begin() {
        startFade([this] {
            return QXSoundMediator::instance().fadeInBGM(tune_->file, volume_->getValue(), kFadeSeconds,
                                                         false);
        });
    }
    // Starts a fade and ends the previous one. `fade_` is cleared first, so that the event at the end of the
    // previous fade is ignored.
    template <class Start>
    void startFade(Start start) {
        fade_ = nullptr;
        fade_ = start();
        if (fade_) fade_->registerEventListner(this);
    }
    void endedScheduler(QXScheduler* fade) override {
        if (fade != fade_) return;
        fade_ = nullptr;
        if (std::exchange(isFadingOut_, false))
            begin();
        else
            setVolume();
    }

    void setVolume() {
        QXSoundPlayer::instance().getPortList()->getPlayingBGMPort()->setGain(volume_->getValue());
    }
    void changeVolume(Object*, ControlEvent) {
        if (tune_ && !fade_) setVolume();
    }
    void updatePause(Object*) {
        setSoundPaused(playing_->getSelectedIndex() == 0);
        dance();
    }

    void dance() {
        pip_->stopAllActions();
        pip_->runAction(RotateTo::create(0.2f, 0));
        if (playing_->getSelectedIndex() == 0) return;
        const auto lean = [half = tune_->sway / 2](float degrees) {
            return Sequence::create({EaseOut::create(RotateTo::create(half, degrees), 2),
                                     EaseIn::create(RotateTo::create(half, 0), 2)});
        };
        pip_->runAction(RepeatForever::create(Sequence::create({lean(9), lean(-9)})));
    }

    void exit() override {
        fade_ = nullptr;
        isFadingOut_ = false;
        if (playing_ && playing_->getSelectedIndex() == 1)
            QXSoundMediator::instance().fadeOutBGM(0, kFadeSeconds, true);
        else
            QXSoundPlayer::instance().getPortList()->unbindAllBGMPort();
        setSoundPaused(false);
        Page::exit();
    }

    static constexpr float kFadeSeconds = 0.8f;
    Sprite* pip_ = nullptr;
    TextLabel* title_ = nullptr;
    Slider* volume_ = nullptr;
    MenuItemToggle* playing_ = nullptr;
    const Tune* tune_ = nullptr;  // null until the player chooses a tune
    QXScheduler* fade_ = nullptr;
    bool isFadingOut_ = false;  // the previous tune is fading out
};

const PageEntry entry{140, {"Music", "ดนตรี"}, makePage<MusicPage>};

}  // namespace
}  // namespace stage
