#include "scenes/boot/accounts/account_form.h"

#include "app/widgets/control_button.h"

using namespace engine;

namespace {

enum ZOrder { kFieldZ = 1, kButtonZ, kErrorZ };

constexpr float kWidestError = 256;  // within the narrowest panel

// Without its picture a control is unseen, and works.
NinePartSprite* backgroundOf(const ControlLook& look) {
    NinePartSprite* const picture = NinePartSprite::create(look.picture);
    return picture ? picture : NinePartSprite::create();
}

}  // namespace

Point fromMiddle(float x, float y) {
    return {screen::centre().x + x, y};
}

void addFormButton(Node* parent, const ControlLook& look, ControlHandler handler,
                   const screen::Placing& placing) {
    ZQControlButton* const button = screen::add(parent, ZQControlButton::create(backgroundOf(look)), placing);
    button->setPreferredSize(look.size);
    button->addTargetWithActionForControlEvents(handler, look.event);
    button->setTouchEnabled(true);
}

void AccountForm::showErrorMessage(const std::string& text) {
    removeChildByTag(error_.tag);
    screen::addLabel(this, text, {.color = error_.color, .maxWidth = kWidestError},
                     {.at = fromMiddle(0, error_.y), .z = kErrorZ, .tag = error_.tag});
}

void AccountForm::addField(const Field& field, const ControlLook& look) {
    EditBox* const box = screen::add(this, EditBox::create(look.size, backgroundOf(look)),
                                     {.at = fromMiddle(0, field.y), .z = kFieldZ, .tag = field.tag});
    box->setFontColor(kBlack);
    box->setMaxLength(field.maxLength);
    box->setInputMode(field.mode);
    box->setReturnType(EditBoxReturnType::Done);
    if (field.masked) box->setInputFlag(EditBoxInputFlag::Password);
}

std::string AccountForm::textOf(const Field& field) const {
    const EditBox* const box = getChildByTag<EditBox>(field.tag);
    return box ? box->getText() : "";
}

void AccountForm::setupCancelButton(const ControlLook& look, const Point& place, int tag) {
    addFormButton(this, look, {this, &AccountForm::localCancelCallback},
                  {.at = place, .z = kButtonZ, .tag = tag});
}

void AccountForm::setupSubmitButton(const ControlLook& look, const Point& place, int tag) {
    addFormButton(this, look, {this, &AccountForm::localSubmitCallback},
                  {.at = place, .z = kButtonZ, .tag = tag});
}

void AccountForm::localCancelCallback(Object*, ControlEvent) {
    if (delegate) delegate->cancelCallback();
}

void AccountForm::localSubmitCallback(Object*, ControlEvent) {
    if (delegate) delegate->submitCallback();
}
