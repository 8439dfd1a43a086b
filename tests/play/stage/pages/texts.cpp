#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

constexpr const char* kEnglish =
    "A little fish swims under the moon while the old man tells his tales on the shore.";
constexpr const char* kThai = "ปลาน้อยว่ายน้ำใต้ดวงจันทร์ ผู้เฒ่านั่งเล่านิทานที่ริมฝั่ง";

class TextsPage : public Page {
    void build() override {
        paragraph(kEnglish, TextAlignment::Left, 352);
        paragraph(kThai, TextAlignment::Right, 268);

        add(text("น้ำ  ผู้  ปั้น  กตัญญู  ฐาน", 24, kBlue), kMiddle, 206);
        add(text("English กับ ภาษาไทย 12:30", 18, kGreen), kMiddle, 166);

        constexpr float kSizes[] = {10, 13, 17, 22, 28};
        constexpr float kBelowLine = 0.45f;  // fraction of the font size; aligns all samples on one baseline
        float x = 48;
        for (const float size : kSizes) {
            TextLabel* const sample = text("Aก", size, kOrange);
            sample->setAnchorPoint({0, 0});
            add(sample, x, 116 - kBelowLine * size);
            x += sample->getContentSize().width + 16;
        }

        TextLabel* const turned = text(translate({"turned", "เอียง"}), 18, kInk);
        turned->setRotation(-12);
        add(turned, 62, 62);
        TextLabel* const wide = text(translate({"stretched", "ยืด"}), 18, kInk);
        wide->setScale(1.35f, 0.9f);
        add(wide, 162, 62);
        TextLabel* const pale = text(translate({"pale", "จาง"}), 18, kInk);
        pale->setOpacity(90);
        add(pale, 252, 62);
    }

    void paragraph(const char* words, TextAlignment alignment, float y) {
        constexpr float kInside = 244;
        add(stretched("stage_tile.png", {kWidth - 32, 76}), 16, y - 38);
        add(text(words, 15, kInk, kInside, alignment), kMiddle, y);
    }
};

const PageEntry entry{20, {"Texts", "ข้อความ"}, makePage<TextsPage>};

}  // namespace
}  // namespace stage
