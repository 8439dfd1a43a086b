#include "app/widgets/screen.h"

#include "engine/base/services.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/director.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/text/picture_labels.h"

using namespace engine;

namespace screen {
namespace {

class CallFunction : public CallingAction {
public:
    Action* copy() const override { return screen::call(function); }

    std::function<void()> function;

private:
    void call() override {
        const Ref<Node> alive(getTarget());
        if (function) function();
    }
};

}  // namespace

Size size() {
    return Director::shared().getWinSize();
}

Point centre() {
    return {size().width / 2, size().height / 2};
}

Point middleOf(const Node* node) {
    return {node->getContentSize().width / 2, node->getContentSize().height / 2};
}

void place(Node* parent, Node* node, const Placing& placing) {
    node->setPosition(placing.at);
    if (placing.anchor) node->setAnchorPoint(*placing.anchor);
    if (placing.scale) node->setScale(*placing.scale);
    if (placing.hidden) node->setVisible(false);
    parent->addChild(node, placing.z, placing.tag.value_or(node->getTag()));
}

Sprite* picture(const std::string& name) {
    if (Sprite* const sprite = Sprite::create(name)) return sprite;
    engine::warn("No picture \"%s\"", name.c_str());
    return Sprite::create();
}

Sprite* addPicture(Node* parent, const std::string& name, const Placing& placing) {
    return add(parent, picture(name), placing);
}

ZQLabelTTF* addLabel(Node* parent, const std::string& text, const TextLook& look, const Placing& placing) {
    ZQLabelTTF* const label =
        ZQLabelTTF::create(text, kGameFont, look.size, look.box, look.align, look.verticalAlign);
    label->setColor(look.color);
    // Before any scale, which shadows would take twice.
    if (look.shadow) label->setShadow(*look.shadow);
    if (look.stroke) label->setStroke(*look.stroke);
    place(parent, label, placing);
    if (look.maxWidth) label->setMaxWidth(*look.maxWidth);
    return label;
}

BitmapLabel* addNumber(Node* parent, const std::string& text, const Placing& placing) {
    BitmapLabel* const label = BitmapLabel::create(text, kNumberFont);
    return add(parent, label ? label : BitmapLabel::create(), placing);
}

BitmapLabel* addNumber(Node* parent, int number, const Placing& placing) {
    return addNumber(parent, std::to_string(number), placing);
}

MenuEx* addMenu(Node* parent, const Placing& placing) {
    return add(parent, MenuEx::create(), placing);
}

ZQButton* addButton(Menu* menu, const std::string& name, MenuItem::Handler handler, const Placing& placing) {
    return add(menu, ZQButton::create(picture(name), handler), placing);
}

void takeSingleTouches(Layer* layer, std::optional<int> priority) {
    layer->setTouchMode(TouchMode::OneByOne);
    if (priority) layer->setTouchPriority(*priority);
    layer->setTouchEnabled(true);
}

FiniteAction* call(std::function<void()> function) {
    return createWith<CallFunction>([&](CallFunction& action) {
        action.function = std::move(function);
        return true;
    });
}

Action* after(Node* node, float seconds, std::function<void()> function) {
    return node->runAction(Sequence::create({Delay::create(seconds), call(std::move(function))}));
}

}  // namespace screen
