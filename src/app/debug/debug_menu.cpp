#include "app/debug/debug_menu.h"

#include <cmath>

#include "app/widgets/screen.h"
#include "engine/base/services.h"

using namespace engine;

namespace {

long millisecondsSince(double seconds) {
    return static_cast<long>((engine::clock().seconds() - seconds) * 1000);
}

}  // namespace

DebugMenu* DebugMenu::create(kBasePos basePos, Point position) {
    return createWith<DebugMenu>([&](DebugMenu& menu) {
        if (!menu.init()) return false;
        menu.basePos_ = basePos;
        menu.setTag(0);
        menu.setPosition(position);
        return true;
    });
}

// ---- Items

void DebugMenu::setItem(int tag, const std::string& text, bool enabled) {
    const auto size = static_cast<float>(fontSize);
    Node* const label = ZQLabelTTF::create(text, kGameFont, size);
    const float y =
        -screen::middleOf(label).y - static_cast<float>(getChildrenCount()) * (size + lineSpacing);
    screen::add(this, MenuItemLabel::create(label), {.at = {getItemPositonX(label), y}, .tag = tag})
        ->setEnabled(enabled);
}

float DebugMenu::getItemPositonX(const Node* label) const {
    const float half = std::trunc(screen::middleOf(label).x);
    return basePos_ == kBasePos::Left ? half : basePos_ == kBasePos::Right ? -half : 0;
}

void DebugMenu::setItemFunc(int tag, MenuItem::Handler handler) {
    if (MenuItemLabel* const item = getMenuItem(tag)) item->setHandler(handler);
}

void DebugMenu::setItemColor(int tag, Color color) {
    if (MenuItemLabel* const item = getMenuItem(tag)) item->setColor(color);
}

void DebugMenu::changeItemLabel(int tag, const std::string& text) {
    MenuItemLabel* const item = getMenuItem(tag);
    if (!item) return;
    item->setString(text.c_str());
    item->setPositionX(getItemPositonX(item->getLabel()));
}

void DebugMenu::setVisible(int tag, bool visible) {
    for (const Ref<Node>& item : getChildren())
        if (tag == kAllItems || item->getTag() == tag) item->setVisible(visible);
}

// ---- Queries

int DebugMenu::getSelectedItemTag() {
    return std::exchange(selected_, false) ? selectedTag() : kNoItem;
}

int DebugMenu::getTapTime() const {
    return tapStart_ ? static_cast<int>(millisecondsSince(*tapStart_)) : 0;
}

bool DebugMenu::checkKeyRepat(int interval) {
    if (millisecondsSince(repeatMark_) <= interval) return false;
    repeatMark_ = engine::clock().seconds();
    return true;
}

// ---- Touches

bool DebugMenu::touchBegan(Touch* touch, Event* event) {
    if (!Menu::touchBegan(touch, event)) return false;
    tapStart_ = engine::clock().seconds();
    return true;
}

void DebugMenu::touchMoved(Touch* touch, Event* event) {
    const MenuItem* const before = getSelectedItem();
    Menu::touchMoved(touch, event);
    if (getSelectedItem() != before) tapStart_.reset();
}

void DebugMenu::touchEnded(Touch* touch, Event* event) {
    Menu::touchEnded(touch, event);
    tapStart_.reset();
    const MenuItem* const item = getSelectedItem();
    if (!item) return;
    selected_ = true;
    tapPosition_ =
        item->convertTouchToNodeSpace(touch).x <= screen::middleOf(item).x ? kLeftHalf : kRightHalf;
}

void DebugMenu::touchCancelled(Touch* touch, Event* event) {
    Menu::touchCancelled(touch, event);
    tapStart_.reset();
}
