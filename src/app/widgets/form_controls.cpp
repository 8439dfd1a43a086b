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
