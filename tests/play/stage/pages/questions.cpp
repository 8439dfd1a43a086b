#include "engine/scene/interval_actions.h"
#include "play/stage/dialog.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

class QuestionsPage : public Page {
    void build() override {
        star_ = Sprite::create("stage_star.png");
        if (!star_) return;
        star_->setScale(3);
        add(star_, kMiddle, 306);
        answer_ = add(text(say({"The star is awake.", "ดาวตื่นอยู่"}), 17, kInk), kMiddle, 214);
        MenuItem* const ask = button(say({"Ask the star", "ถามดาว"}), {170, 46}, {this, &QuestionsPage::ask});
        ask->setPosition(kMiddle, 146);
        MenuItem* const tell = button(say({"A short note", "ข้อความสั้น"}), {170, 46},
                                      {this, &QuestionsPage::tell}, ButtonLook::Calm);
        tell->setPosition(kMiddle, 86);
        addChild(menu({ask, tell}));
    }

    void ask(Object*) {
        Dialog::open(say({"Good night?", "ราตรีสวัสดิ์?"}),
                     say({"Shall the star go to sleep now?", "ให้ดาวเข้านอนตอนนี้เลยไหม"}), say({"Yes", "ใช่"}),
                     say({"Not yet", "ยังก่อน"}), {this, &QuestionsPage::hear});
    }
    void hear(Dialog* dialog) {
        const bool sleeps = dialog->getAnswer() == Dialog::Yes;
        answer_->setString(
            say(sleeps ? Words{"The star is asleep.", "ดาวหลับแล้ว"} : Words{"The star is awake.", "ดาวตื่นอยู่"})
                .c_str());
        star_->runAction(TintTo::create(0.3f, sleeps ? Color{90, 100, 150} : kWhite));
    }
    void tell(Object*) {
        Dialog::open(say({"Did you know?", "รู้หรือไม่?"}),
                     say({"The back key of your phone closes a window like this one.",
                          "ปุ่มย้อนกลับของโทรศัพท์ใช้ปิดหน้าต่างแบบนี้ได้"}),
                     say({"I see", "เข้าใจแล้ว"}), "", {});
    }

    Sprite* star_ = nullptr;
    TextLabel* answer_ = nullptr;
};

const PageEntry entry{50, {"Questions", "คำถาม"}, makePage<QuestionsPage>};

}  // namespace
}  // namespace stage
