#include "framework/media/ui/virtual_list_view.h"

#include <algorithm>

#include "framework/media/ui/list_geometry.h"

namespace tamselApp::ui {

using engine::Event;
using engine::Point;
using engine::Rect;
using engine::Size;
using engine::Touch;

QXVirtualListView* QXVirtualListView::create(const Size& viewSize, unsigned poolCount,
                                             const QXVirtualListViewLayoutParam& layout,
                                             QXVirtualListViewEventListener* listener) {
    return engine::createWith<QXVirtualListView>([&](QXVirtualListView& list) {
        if (!list.init()) return false;
        list.layout_ = layout;
        list.locator_ = QXVirtualListViewItemLocator::createFor(layout.kind);
        list.listener_.add(listener);
        list.setContentSize(viewSize);
        list.initialize(viewSize, poolCount);
        return true;
    });
}

void QXVirtualListView::initialize(const Size& viewSize, unsigned poolCount) {
    locator_->locateNodeBounds(layout_, itemRects_);
    const Size contentSize = locator_->getScrollViewContentSize(layout_, viewSize);
    scrollView_ = QXScrollView::create(viewSize, contentSize);
    locator_->setupScrollView(layout_, scrollView_);
    scrollView_->setPosition(Point());
    addChild(scrollView_);
    itemContainer_ = engine::Layer::create();
    itemContainer_->setPosition(0, contentSize.height);
    scrollView_->getContainer()->addChild(itemContainer_);
    scrollView_->setScrollPerY(1);
    scrollView_->registerEventHandler(this);
    slots_.resize(poolCount);
    for (Slot& slot : slots_) {
        slot.node = engine::Node::create();
        itemContainer_->addChild(slot.node.get());
    }
}

void QXVirtualListView::cleanUp() {
    engine::Layer::cleanUp();
    canRaiseEventForItemSelected_ = true;  // the timer that would allow it again is gone
}

// ---- What is in sight

void QXVirtualListView::updateVisibleItems() {
    if (!getParent() || itemRects_.empty() || slots_.empty()) return;
    updateAgain_ = true;
    if (updating_) return;  // a listener scrolls while it fills an item
    const engine::Ref<QXVirtualListView> alive(this);
    updating_ = true;
    while (std::exchange(updateAgain_, false)) showItemsInSight();
    updating_ = false;
}

void QXVirtualListView::showItemsInSight() {
    if (!getParent()) return;
    const Size item = layout_.itemSize;
    Rect sight = getBoundingBox();
    sight.origin = getParent()->convertToWorldSpace(sight.origin) - Point{item.width, item.height};
    sight.size = {sight.size.width + item.width, sight.size.height + item.height};

    const engine::Affine toWorld = itemContainer_->getNodeToWorldTransform();
    const auto placeOf = [&](const Rect& rect) { return toWorld.apply(rect.origin); };
    const auto isInSight = [&](std::size_t i) {
        return i < itemRects_.size() && sight.containsPoint(placeOf(itemRects_[i]));
    };
    // Items stand in order along the way of scrolling, so long lists cost no more than short ones.
    const bool isVertical = layout_.kind != QXScrollView::HORIZONTAL;
    const auto first = std::partition_point(itemRects_.begin(), itemRects_.end(), [&](const Rect& rect) {
        return isVertical ? placeOf(rect).y > sight.getMaxY() : placeOf(rect).x < sight.getMinX();
    });
    const auto end = std::find_if(first, itemRects_.end(), [&](const Rect& rect) {
        return isVertical ? placeOf(rect).y < sight.getMinY() : placeOf(rect).x > sight.getMaxX();
    });

    for (const Slot& slot : slots_) slot.node->setVisible(false);
    std::erase_if(shownIndices_, [&](int i) { return !isInSight(static_cast<std::size_t>(i)); });
    for (auto rect = first; rect != end; ++rect) {
        const auto index = static_cast<std::size_t>(rect - itemRects_.begin());
        if (isInSight(index)) show(static_cast<int>(index), isInSight(index + slots_.size()));
    }
}

void QXVirtualListView::show(int index, bool nodeIsWanted) {
    const bool isNew = !shownIndices_.contains(index);
    if (!isNew && nodeIsWanted) return;  // the pool is too small: the later item ends up with the node
    const auto place = static_cast<std::size_t>(index);
    Slot& slot = slots_[place % slots_.size()];
    slot.node->setVisible(true);
    slot.node->setPosition(itemRects_[place].origin);
    slot.node->setTag(index);
    slot.node->setAnchorPoint({0, 0});
    if (!isNew && slot.filledWith == index) return;
    slot.filledWith = index;
    listener_.each([&](auto* listener) {
        listener->reuquestedShowItem(this, static_cast<unsigned>(index), slot.node.get());
    });
    shownIndices_.insert(index);
}

void QXVirtualListView::showItem(unsigned index, bool animated) {
    if (index >= itemRects_.size()) return;
    const Rect& item = itemRects_[index];
    Size offset = scrollView_->getScrollOffset();
    if (scrollView_->direction == QXScrollView::VERTICAL) {
        offset.height = std::max(0.0f, item.getMaxY() + scrollView_->getMaxOffsetSize().height);
    } else if (scrollView_->direction == QXScrollView::HORIZONTAL) {
        offset.width = std::max(0.0f, item.getMinX());
    }
    scrollView_->updateContainerPosition(offset, animated);
    if (!animated) updateVisibleItems();
}

void QXVirtualListView::scrollViewDidScroll(QXScrollView* view) {
    const engine::Ref<QXVirtualListView> alive(this);
    updateVisibleItems();
    listener_.each([&](auto* listener) { listener->listViewDidScroll(this, view); });
}

void QXVirtualListView::scrollViewSlideBegan(QXScrollView*) {
    scheduleUpdate();
}

void QXVirtualListView::update(float) {
    updateVisibleItems();
}

void QXVirtualListView::scrollViewSlideEnded(QXScrollView*) {
    unscheduleUpdate();
    updateVisibleItems();
}

// ---- Touches

int QXVirtualListView::getTouchedItemIndex(const Point& point) {
    for (const int index : shownIndices_) {
        const Rect& rect = itemRects_[static_cast<std::size_t>(index)];
        if (Rect(itemContainer_->convertToWorldSpace(rect.origin), rect.size).containsPoint(point))
            return index;
    }
    return INVALID_ITEM_INDEX;
}

// Only for a touched item whose events nobody has stopped.
void QXVirtualListView::raise(ItemEvent event, Touch* touch, Event* engineEvent) {
    if (touchedIndex_ == INVALID_ITEM_INDEX || eventHandled_) return;
    const engine::Ref<QXVirtualListView> alive(this);
    QXVirtualListViewEventArgs args;
    args.touch = touch;
    args.event = engineEvent;
    args.index = static_cast<unsigned>(touchedIndex_);
    listener_.each([&](auto* listener) { (listener->*event)(this, &args); });
    eventHandled_ = args.handled;
}

bool QXVirtualListView::scrollViewTouchWillMove(Touch* touch, Event* event) {
    bool agreed = true;
    if (touchedIndex_ == INVALID_ITEM_INDEX) return agreed;
    QXVirtualListViewEventArgs args;
    args.touch = touch;
    args.event = event;
    args.index = static_cast<unsigned>(touchedIndex_);
    listener_.each([&](auto* listener) { agreed = listener->itemTouchWillMove(this, &args); });
    return agreed;
}

void QXVirtualListView::scrollViewTouchBegan(Touch* touch, Event* event) {
    touchBeganPoint_ = touch->getLocation();
    touchedIndex_ = getTouchedItemIndex(touchBeganPoint_);
    eventHandled_ = false;
    longTouchArmed_ = true;
    raise(&QXVirtualListViewEventListener::itemTouchBegan, touch, event);
    if (longTouchInterval > 0) scheduleOnce(&QXVirtualListView::longTouchedCalback, longTouchInterval);
}

void QXVirtualListView::scrollViewTouchMoved(Touch* touch, Event* event) {
    if (!isWithin(touch->getLocation(), touchBeganPoint_, LONGTOUCH_ALLOW_MOVE_LENGTH))
        longTouchArmed_ = false;
    raise(&QXVirtualListViewEventListener::itemTouchMoved, touch, event);
}

void QXVirtualListView::scrollViewTouchCancelled(Touch* touch, Event* event) {
    unschedule(&QXVirtualListView::longTouchedCalback);
    raise(&QXVirtualListViewEventListener::itemTouchCancelled, touch, event);
}

void QXVirtualListView::scrollViewTouchEnded(Touch* touch, Event* event) {
    unschedule(&QXVirtualListView::longTouchedCalback);
    raise(&QXVirtualListViewEventListener::itemTouchEnded, touch, event);
    const bool isTap = isWithin(touch->getLocation(), touchBeganPoint_, itemSelectAllowMoveLength);
    if (touchedIndex_ != INVALID_ITEM_INDEX && !eventHandled_ && isTap && canRaiseEventForItemSelected_) {
        raise(&QXVirtualListViewEventListener::itemTouchSelected, touch, event);
        if (waitTimeNextItemSelected > 0) {
            canRaiseEventForItemSelected_ = false;
            scheduleOnce(&QXVirtualListView::resetCanRaiseEventForItemSelected, waitTimeNextItemSelected);
        }
    }
    touchedIndex_ = INVALID_ITEM_INDEX;
}

void QXVirtualListView::longTouchedCalback(float) {
    if (longTouchArmed_) raise(&QXVirtualListViewEventListener::itemLongTouched, nullptr, nullptr);
}

}  // namespace tamselApp::ui
