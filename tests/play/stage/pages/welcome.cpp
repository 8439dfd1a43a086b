#include <cmath>

#include "engine/base/services.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"
#include "play/stage/page.h"
#include "play/stage/stage.h"

namespace stage {
namespace {

using namespace engine;

constexpr Point kPip{Page::kMiddle, 246};

class WelcomePage : public Page {
    void build() override {
        add(text(translate({"Hello!", "สวัสดี!"}), 30, kOrange), kMiddle, 376);
        if (Sprite* const shadow = Sprite::create("stage_dot.png")) {
            shadow->setColor(kInk);
            shadow->setOpacity(45);
            shadow->setScale(9, 1.6f);
            add(shadow, kPip.x, kPip.y - 63);
        }
        Sprite* const normal = Sprite::create("stage_pip.png");
        Sprite* const pressed = Sprite::create("stage_pip.png");
        if (!normal || !pressed) return;
        pressed->setColor({225, 225, 225});
        pip_ = MenuItemSprite::create(normal, pressed, nullptr, {this, &WelcomePage::jump});
        pip_->setAnchorPoint({0.5f, 0});
        pip_->setPosition(kPip.x, kPip.y - 62);
        pip_->setScale(1.2f);
        addChild(menu({pip_}));
        breathe();

        add(text(translate({"This is Pip. Tap Pip, or turn the pages with the arrows below.",
                            "นี่คือปิ๊ป แตะที่ปิ๊ป หรือเปลี่ยนหน้าด้วยลูกศรด้านล่าง"}),
                 15, kInk, 244),
            kMiddle, 128);

        const bool thai = getCurrentLanguage() == kLanguageThai;
        MenuItem* const english = button("English", {112, 42}, {this, &WelcomePage::speakEnglish},
                                         thai ? ButtonStyle::Calm : ButtonStyle::Strong);
        MenuItem* const thaiButton = button("ไทย", {112, 42}, {this, &WelcomePage::speakThai},
                                            thai ? ButtonStyle::Strong : ButtonStyle::Calm);
        english->setPosition(kMiddle - 62, 48);
        thaiButton->setPosition(kMiddle + 62, 48);
        addChild(menu({english, thaiButton}));
    }

    void breathe() {
        pip_->runAction(RepeatForever::create(
            Sequence::create({ScaleTo::create(0.9f, 1.24f, 1.15f), ScaleTo::create(0.9f, 1.18f, 1.22f)})));
    }

    void jump(Object*) {
        playSound("stage_cheer.ogg");
        pip_->stopAllActions();
        pip_->setPosition(kPip.x, kPip.y - 62);
        pip_->runAction(JumpTo::create(0.5f, pip_->getPosition(), 46, 1));
        breathe();
        for (int i = 0; i < 7; ++i) {
            Sprite* const star = Sprite::create("stage_star.png");
            if (!star) return;
            add(star, kPip.x, kPip.y + 20);
            star->setScale(0.4f);
            const Point landing{kPip.x + float(i - 3) * 38, kPip.y - 50};
            star->runAction(RotateBy::create(0.9f, float(i - 3) * 120));
            star->runAction(ScaleTo::create(0.4f, 0.8f));
            const float height = 130 - 14 * std::abs(float(i - 3));
            star->runAction(Sequence::create(
                {JumpTo::create(0.7f, landing, height, 1), FadeOut::create(0.2f), RemoveSelf::create()}));
        }
    }

    void speakEnglish(Object*) { speak(kLanguageEnglish); }
    void speakThai(Object*) { speak(kLanguageThai); }
    void speak(int language) {
        setCurrentLanguage(language);
        Stage::reopen();
    }

    MenuItemSprite* pip_ = nullptr;
};

const PageEntry entry{10, {"The stage", "เวที"}, makePage<WelcomePage>};

}  // namespace
}  // namespace stage
