#include "framework/media/ui/pager.h"

#include <algorithm>

#include "engine/scene/director.h"

namespace tamselApp::ui {

using engine::Event;
using engine::Size;
using engine::Touch;

static constexpr int kQuickFlickFrames = 15;

bool QXPager::initialize(const Size& size, bool loop) {
    if (!init()) return false;
    loop_ = loop;
    ignoresSwipes_ = size.height == engine::Director::shared().getWinSize().height + 1;
    setContentSize(size);
    listView_ = createListView(size, loop);
    if (!listView_) return false;
    listView_->getScrollView()->slideCoefficient = 0;
    listView_->registerEventListener(this);
    listView_->getScrollView()->registerEventHandler(this);
    addChild(listView_.get());
    return true;
}

// ---- Pages

int QXPager::countPages() const {
    return listView_ ? static_cast<int>(listView_->getItemCount()) : 0;
}

QXListViewItem* QXPager::addItem(engine::Node* node) {
    QXListViewItem* item = listView_->addItem(node);
    if (item) listView_->showItem(index_, false);
    return item;
}

bool QXPager::addItem(QXListViewItem* item) {
    const bool added = listView_->addItem(item);
    if (countPages() > 0) listView_->showItem(index_, false);
    return added;
}

bool QXPager::setIndex(unsigned index, bool animated) {
    if (!listView_ || !listView_->showItem(index, animated)) return false;
    const unsigned old = std::exchange(index_, index);
    if (old != index) {
        const engine::Ref<QXPager> alive(this);
        listeners_.each([&](auto* listener) { listener->pageIndexChanged(this, old, index); });
    }
    return true;
}

// ---- Swipes

void QXPager::scrollViewTouchBegan(Touch* touch, Event*) {
    if (!touch || ignoresSwipes_ || countPages() == 0) return;
    touchBeganPoint_ = touch->getLocation();
    frameCount_ = 0;
    scheduleUpdate();
}

void QXPager::update(float) {
    if (++frameCount_ >= MAX_FRAME_COUNT_FROM_TOUCH_BEGAN) unscheduleUpdate();
}

void QXPager::scrollViewTouchCancelled(Touch*, Event*) {
    if (countPages() > 0) listView_->showItem(index_, true);
}

void QXPager::finishSwipe(float way) {
    const int pages = countPages();
    if (ignoresSwipes_ || pages == 0) return;
    // The same page would have to leave on one side and come in on the other.
    if (loop_ && pages < 3 && listView_->isMoving()) return;
    float threshold = listView_->getContentSize().width * nextIndexLengthPer_;
    if (frameCount_ < kQuickFlickFrames) threshold /= 10;
    int target = static_cast<int>(index_);
    if (flickPaging_ && way > threshold) --target;
    if (flickPaging_ && way < -threshold) ++target;
    if (loop_)
        target = target < 0 ? pages - 1 : target >= pages ? 0 : target;
    else
        target = std::clamp(target, 0, pages - 1);
    setIndex(static_cast<unsigned>(target), true);
}

QXHorizontalPager* QXHorizontalPager::create(const Size& size, bool loop) {
    return engine::createWith<QXHorizontalPager>(
        [&](QXHorizontalPager& pager) { return pager.initialize(size, loop); });
}

void QXHorizontalPager::scrollViewTouchEnded(Touch* touch, Event*) {
    if (touch) finishSwipe(touch->getLocation().x - getTouchBeganPoint().x);
}

// ---- Events of the pages

void QXPager::listViewDidScroll(QXListView* list, QXScrollView* view) {
    listeners_.each([&](auto* listener) { listener->listViewDidScroll(list, view); });
}
void QXPager::itemTouchBegan(QXListView* list, QXListViewEventArgs* args) {
    listeners_.each([&](auto* listener) { listener->itemTouchBegan(list, args); });
}
void QXPager::itemTouchCancelled(QXListView* list, QXListViewEventArgs* args) {
    listeners_.each([&](auto* listener) { listener->itemTouchCancelled(list, args); });
}
void QXPager::itemTouchEnded(QXListView* list, QXListViewEventArgs* args) {
    listeners_.each([&](auto* listener) { listener->itemTouchEnded(list, args); });
}
void QXPager::itemTouchSelected(QXListView* list, QXListViewEventArgs* args) {
    listeners_.each([&](auto* listener) { listener->itemTouchSelected(list, args); });
}
void QXPager::itemLongTouched(QXListView* list, QXListViewEventArgs* args) {
    listeners_.each([&](auto* listener) { listener->itemLongTouched(list, args); });
}
void QXPager::itemTouchMoved(QXListView* list, QXListViewEventArgs* args) {
    listeners_.each([&](auto* listener) { listener->itemTouchMoved(list, args); });
}
bool QXPager::itemTouchWillMove(QXListView* list, QXListViewEventArgs* args) {
    bool agreed = true;
    listeners_.each([&](auto* listener) { agreed = agreed && listener->itemTouchWillMove(list, args); });
    return agreed;
}

}  // namespace tamselApp::ui
