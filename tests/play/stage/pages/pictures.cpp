#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

constexpr const char* kPip = "stage_pip.png";

class PicturesPage : public Page {
    void build() override {
        show({"as drawn", "ตามที่วาด"}, Sprite::create(kPip));
        show({"flipped", "กลับด้าน"}, changed([](Sprite& pip) { pip.setFlipX(true); }));
        show({"turned", "หมุน"}, changed([](Sprite& pip) { pip.setRotation(40); }));
        show({"tinted", "ย้อมสี"}, changed([](Sprite& pip) { pip.setColor({255, 170, 120}); }));
        show({"half clear", "โปร่งใส"}, changed([](Sprite& pip) { pip.setOpacity(110); }));
        show({"a part", "บางส่วน"}, changed([](Sprite& pip) { pip.setTextureRect({14, 38, 68, 42}); }));
        show({"squeezed", "บีบ"}, changed([](Sprite& pip) { pip.setScale(0.8f, 0.45f); }));
        show({"shining", "ส่องแสง"}, changed([](Sprite& pip) {
                 Sprite* const light = Sprite::create(kPip);
                 light->setBlendFunction({GL_SRC_ALPHA, GL_ONE});
                 light->setAnchorPoint({0, 0});
                 pip.addChild(light);
             }));
        show({"nine parts", "เก้าส่วน"}, stretched("stage_button_calm.png", {100, 60}));
    }

    template <class Change>
    static Sprite* changed(Change change) {
        Sprite* const pip = Sprite::create(kPip);
        if (pip) change(*pip);
        return pip;
    }

    void show(const Words& label, Node* picture) {
        constexpr float kCellWidth = 90, kCellHeight = 130;
        const float x = kMiddle + float(shown_ % 3 - 1) * kCellWidth;
        const float y = kHeight - 74 - float(shown_ / 3) * kCellHeight;
        ++shown_;
        add(stretched("stage_tile.png", {kCellWidth - 8, kCellHeight - 8}), x - kCellWidth / 2 + 4, y - 62);
        add(text(translate(label), 13, kSoftInk), x, y - 46);
        if (!picture) return;
        picture->setAnchorPoint({0.5f, 0.5f});
        Node* const frame = add(Node::create(), x, y + 12);
        frame->setScale(0.72f);
        frame->addChild(picture);
    }

    int shown_ = 0;
};

const PageEntry entry{30, {"Pictures", "รูปภาพ"}, makePage<PicturesPage>};

}  // namespace
}  // namespace stage
