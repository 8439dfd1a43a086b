// Rendering tests for menus, sliders and edit boxes.
#include <gtest/gtest.h>

#include <ostream>

#include "engine/scene/layer.h"
#include "engine/ui/edit_box.h"
#include "engine/ui/menu.h"
#include "engine/ui/slider.h"
#include "support/gl_window.h"

namespace engine {
namespace {

using support::GlWindow;
using support::near;

constexpr ColorA kBlue{40, 50, 90, 255}, kPaper{240, 235, 220, 255}, kOrange{230, 120, 30, 255},
    kGrey{120, 120, 130, 255};

Texture* plate(int width, int height, ColorA inside) {
    return TextureCache::shared().addImage(
        support::paint(width, height,
                       [=](int x, int y) {
                           const bool edge = x < 3 || y < 3 || x >= width - 3 || y >= height - 3;
                           return edge ? ColorA{90, 60, 20, 255} : inside;
                       }),
        "");
}
Sprite* picture(int width, int height, ColorA inside) {
    return Sprite::create(plate(width, height, inside));
}

class UiRendering : public testing::Test {
protected:
    UiRendering() { ColorLayer::create(kBlue)->visit(); }
    ~UiRendering() override {
        Renderer::shared().flush();
        ReleasePool::shared().drain();
    }
    GlWindow& window = GlWindow::open();
};

TEST_F(UiRendering, EditBoxShowsEndOfLongText) {
    const auto show = [&](float y, const std::function<void(EditBox&)>& prepare) {
        EditBox* box = EditBox::create({200, 30}, NinePartSprite::create(plate(40, 40, kPaper)));
        box->setPosition(160, y);
        box->setFontColor(kBlack);
        prepare(*box);
        box->visit();
        return box;
    };
    show(520, [](EditBox& box) { box.setText("Player 1 ผู้เล่น"); });
    show(480, [](EditBox& box) { box.setPlaceHolder("กรุณาใส่ชื่อ"); });
    show(440, [](EditBox& box) {
        box.setInputFlag(EditBoxInputFlag::Password);
        box.setText("secret");
    });
    show(400,
         [](EditBox& box) { box.setText("III ...................................................... ███"); });
    EditBox* typing = show(360, [](EditBox& box) {
        box.setText("III ...................................................... end ที่นี่");
        box.openKeyboard();
    });
    typing->closeKeyboard();
    show(320, [](EditBox& box) {
        box.setText("small");
        box.setFont("NotoSansThai-Bold", 9);
        box.openKeyboard();
    })->closeKeyboard();
    window.save("edit_box");
    // The end of the long text, which consists of dark blocks, touches the right margin. Its beginning is
    // clipped.
    EXPECT_TRUE(near(window.at(245, 400), {0, 0, 0, 255}));
    EXPECT_TRUE(near(window.at(254, 400), kPaper));
    EXPECT_TRUE(near(window.at(265, 400), kBlue));
    EXPECT_TRUE(near(window.at(66, 402), kPaper));
}

TEST_F(UiRendering, DrawsMenusAndSlider) {
    Menu* menu = Menu::create();
    const char* texts[] = {"OK", "ยกเลิก", "詳細 ★"};
    for (int i = 0; i < 3; ++i) {
        MenuItemSprite* item = MenuItemSprite::create(picture(160, 60, kOrange), picture(160, 60, kGrey));
        TextLabel* label = TextLabel::create(texts[i], "NotoSansThai-Bold", 14);
        label->setPosition(40, 15);
        item->addChild(label, 1);
        menu->addChild(item);
        if (i == 1) item->selected();
    }
    menu->alignItemsHorizontally(10);
    menu->visit();
    menu->setPosition(160, 150);
    menu->alignItemsVertically(5);
    menu->visit();
    EXPECT_TRUE(near(window.at(75, 272), kOrange));
    EXPECT_TRUE(near(window.at(125, 275), kGrey));

    Slider* slider =
        Slider::create(picture(350, 24, kGrey), picture(350, 12, kOrange), picture(40, 40, kPaper));
    slider->setPosition(160, 400);
    slider->setValue(0.6f);
    slider->visit();
    EXPECT_TRUE(near(window.at(100, 400), kOrange));
    EXPECT_TRUE(near(window.at(160 - 87.5f + 175 * 0.6f, 400), kPaper));
    EXPECT_TRUE(near(window.at(220, 400), kGrey));
    window.save("menus");
}

}  // namespace
}  // namespace engine
