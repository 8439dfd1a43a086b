#include "app/widgets/form_controls.h"

#include "app/widgets/control_button.h"

using namespace engine;

namespace {

NinePartSprite* backgroundOf(const ControlLook& look) {
    NinePartSprite* const picture = NinePartSprite::create(look.picture);
    return picture ? picture : NinePartSprite::create();
}

}  // namespace

void addFormButton(Node* parent, const ControlLook& look, ControlHandler handler,
                   const screen::Placing& placing) {
    ZQControlButton* const button = screen::add(parent, ZQControlButton::create(backgroundOf(look)), placing);
    button->setPreferredSize(look.size);
    button->addTargetWithActionForControlEvents(handler, look.event);
    button->setTouchEnabled(true);
}

EditBox* addFormField(Node* parent, const ControlLook& look, EditBoxInputMode mode,
                      const screen::Placing& placing) {
    EditBox* const box = screen::add(parent, EditBox::create(look.size, backgroundOf(look)), placing);
    box->setFontColor(kBlack);
    box->setInputMode(mode);
    box->setReturnType(EditBoxReturnType::Done);
    return box;
}

Layer* createFormFrame(float height) {
    const float x = screen::centre().x;
    Layer* const frame = Layer::create();
    frame->setContentSize({screen::size().width, height});
    const auto addPiece = [&](const char* picture, const Point& place, const Point& anchor) {
        return screen::addPicture(frame, picture, {.at = place, .anchor = anchor});
    };
    const float top = addPiece("rcd_frame_top.png", {x, height}, screen::kTop)->getContentSize().height;
    const float bottom =
        addPiece("rcd_frame_bottom.png", {x + 1, 0}, screen::kBottom)->getContentSize().height;
    Sprite* const between = addPiece("rcd_frame_middle.png", {x, bottom}, screen::kBottom);
    between->setScaleY(height - top - bottom);  // it is one point high
    return frame;
}
