#include "app/decks/unit_deck_touch_handler.h"

#include <algorithm>

using namespace engine;
using namespace tamselApp::ui;

void UnitDeckTouchHandler::setup(QXListView* list, const std::vector<Node*>& icons) {
    constexpr float kLongTouchSeconds = 0.4f;
    list->longTouchTime = kLongTouchSeconds;
    unitIcons.assign(icons.begin(), icons.end());
}

bool UnitDeckTouchHandler::covers(const Node* icon, const Point& point) {
    if (!icon->isRunning()) return false;  // lists detach pages that are far outside their view
    const Size size = icon->getBoundingBox().size;
    const Point centre = icon->getParent()->convertToWorldSpace(icon->getPosition());
    return Rect(centre - Point{size.width / 2, size.height / 2}, size).containsPoint(point);
}

void UnitDeckTouchHandler::itemTouchBegan(QXListView*, QXListViewEventArgs* args) {
    if (args->touch) touchBeganLocation = args->touch->getLocation();
    isCallbackRun = false;
}

void UnitDeckTouchHandler::itemTouchSelected(QXListView*, QXListViewEventArgs* args) {
    if (args->touch) runCallback(args->touch->getLocation(), onTap_);
}

void UnitDeckTouchHandler::itemLongTouched(QXListView* list, QXListViewEventArgs*) {
    // The finger is still down. Cancel the touch, so that moving the finger doesn't turn the page behind the
    // popup.
    if (runCallback(touchBeganLocation, onLongTouch_)) list->getScrollView()->raiseForceCancelledEvent();
}

bool UnitDeckTouchHandler::runCallback(const Point& location, const IconCallback& callback) {
    if (!callback || std::exchange(isCallbackRun, true)) return false;
    const auto icon =
        std::ranges::find_if(unitIcons, [&](const Ref<Node>& each) { return covers(each.get(), location); });
    if (icon == unitIcons.end()) return false;
    callback(icon->get());
    return true;
}
