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
        answer_ = add(text(translate({"The star is awake.", "ดาวตื่นอยู่"}), 17, kInk), kMiddle, 214);
        MenuItem* const ask =
            button(translate({"Ask the star", "ถามดาว"}), {170, 46}, {this, &QuestionsPage::ask});
        ask->setPosition(kMiddle, 146);
        MenuItem* const showNote = button(translate({"A short note", "ข้อความสั้น"}), {170, 46},
                                          {this, &QuestionsPage::showNote}, ButtonStyle::Calm);
        showNote->setPosition(kMiddle, 86);
        addChild(menu({ask, showNote}));
    }

    void ask(Object*) {
        Dialog::open(translate({"Good night?", "ราตรีสวัสดิ์?"}),
                     translate({"Shall the star go to sleep now?", "ให้ดาวเข้านอนตอนนี้เลยไหม"}),
                     translate({"Yes", "ใช่"}), translate({"Not yet", "ยังก่อน"}),
                     {this, &QuestionsPage::showAnswer});
    }
    void showAnswer(Dialog* dialog) {
        const bool sleeps = dialog->getAnswer() == Dialog::Yes;
        answer_->setString(translate(sleeps ? Words{"The star is asleep.", "ดาวหลับแล้ว"}
                                            : Words{"The star is awake.", "ดาวตื่นอยู่"})
                               .c_str());
        star_->runAction(TintTo::create(0.3f, sleeps ? Color{90, 100, 150} : kWhite));
    }
    void showNote(Object*) {
        Dialog::open(translate({"Did you know?", "รู้หรือไม่?"}),
                     translate({"The back key of your phone closes a window like this one.",
                                "ปุ่มย้อนกลับของโทรศัพท์ใช้ปิดหน้าต่างแบบนี้ได้"}),
                     translate({"I see", "เข้าใจแล้ว"}), "", {});
    }

    Sprite* star_ = nullptr;
    TextLabel* answer_ = nullptr;
};

const PageEntry entry{50, {"Questions", "คำถาม"}, makePage<QuestionsPage>};

}  // namespace
}  // namespace stage
