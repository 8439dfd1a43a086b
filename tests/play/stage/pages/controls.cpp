#include <string>

#include "engine/scene/interval_actions.h"
#include "engine/ui/edit_box.h"
#include "engine/ui/slider.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

class ControlsPage : public Page, private EditBoxDelegate {
    void build() override {
        pip_ = Sprite::create("stage_pip.png");
        if (!pip_) return;
        pip_->setAnchorPoint({0.5f, 0});
        add(pip_, kMiddle, 294);
        greeting_ = add(text("", 16, kOrange), kMiddle, 276);

        caption({"Size", "ขนาด"}, 236);
        Slider* const slider = Slider::create("stage_track.png", "stage_progress.png", "stage_thumb.png");
        if (!slider) return;
        slider->setMinimumValue(0.5f);
        slider->setMaximumValue(1.1f);
        slider->setValue(0.85f);
        slider->addHandler({this, &ControlsPage::resize});
        slider->setScale(0.85f);
        add(slider, 180, 236);
        pip_->setScale(slider->getValue());

        caption({"Awake", "ตื่นอยู่"}, 186);
        MenuItem* const awake = onOff(true, {this, &ControlsPage::wake});
        awake->setPosition(120, 186);
        MenuItem* const spin = button(translate({"Spin", "หมุนตัว"}), {100, 42}, {this, &ControlsPage::spin});
        spin->setPosition(220, 186);
        spin_ = spin;

        caption({"Name", "ชื่อ"}, 128);
        EditBox* const name = EditBox::create({188, 40}, NinePartSprite::create("stage_field.png"));
        name->setFont(TextLabel::kDefaultFont, 16);
        name->setFontColor(kInk);
        name->setPlaceHolder(translate({"Your name", "ชื่อของคุณ"}));
        name->setMaxLength(12);
        name->setInputMode(EditBoxInputMode::SingleLine);
        name->setDelegate(this);
        add(name, 180, 128);

        MenuItem* const count =
            button(translate({"Count", "นับ"}), {104, 42}, {this, &ControlsPage::count}, ButtonStyle::Calm);
        count->setPosition(74, 56);
        counted_ = add(text("0", 20, kBlue), 150, 56);
        MenuItem* const resting = button(translate({"Resting", "พัก"}), {104, 42}, {});
        resting->setEnabled(false);
        resting->setPosition(222, 56);
        addChild(menu({awake, spin, count, resting}));
        greet("");
    }

    void greet(const std::string& name) {
        greeting_->setString(
            (translate({"Hello", "สวัสดี"}) + (name.empty() ? "!" : " " + name + "!")).c_str());
    }

    void resize(Object* sender, ControlEvent) { pip_->setScale(static_cast<Slider*>(sender)->getValue()); }
    void wake(Object* sender) {
        const bool awake = static_cast<MenuItemToggle*>(sender)->getSelectedIndex() == 1;
        pip_->runAction(TintTo::create(0.2f, awake ? kWhite : Color{110, 120, 150}));
        spin_->setEnabled(awake);
    }
    void spin(Object*) {
        if (pip_->getNumberOfRunningActions() == 0) pip_->runAction(RotateBy::create(0.6f, 360));
    }
    void count(Object*) { counted_->setString(std::to_string(++count_).c_str()); }
    void editBoxTextChanged(EditBox*, const std::string& text) override { greet(text); }

    Sprite* pip_ = nullptr;
    TextLabel *greeting_ = nullptr, *counted_ = nullptr;
    MenuItem* spin_ = nullptr;
    int count_ = 0;
};

const PageEntry entry{40, {"Controls", "ปุ่มและช่องกรอก"}, makePage<ControlsPage>};

}  // namespace
}  // namespace stage
