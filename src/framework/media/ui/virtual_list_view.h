// A long grid shown with a few nodes: while it scrolls, the nodes move to the items that come into sight and
// the listener fills them. Unit tables, skill lists, friend lists. Item i always shows in node i modulo the
// pool's size, so the pool must cover the items in sight.
#pragma once

#include <set>

#include "framework/media/ui/scroll_view.h"
#include "framework/media/ui/virtual_list_layout.h"

namespace tamselApp::ui {

class QXVirtualListView;

struct QXVirtualListViewEventArgs {
    virtual ~QXVirtualListViewEventArgs() = default;
    engine::Touch* touch = nullptr;  // both null for a long touch and for a touch that was dropped
    engine::Event* event = nullptr;
    unsigned index = 0;
    // Set by a listener that wants to hear no more of this touch.
    bool handled = false;
};

class QXVirtualListViewEventListener : public util::ListenerBase<QXVirtualListViewEventListener> {
public:
    virtual ~QXVirtualListViewEventListener() = default;
    // The item came into sight: fill the node, which may still hold another item's content.
    virtual void reuquestedShowItem(QXVirtualListView* list, unsigned index, engine::Node* node) = 0;
    virtual void listViewDidScroll(QXVirtualListView* list, QXScrollView* view) {}
    virtual void itemTouchBegan(QXVirtualListView* list, QXVirtualListViewEventArgs* args) {}
    // False keeps the list from scrolling for this step of the finger.
    virtual bool itemTouchWillMove(QXVirtualListView* list, QXVirtualListViewEventArgs* args) { return true; }
    virtual void itemTouchMoved(QXVirtualListView* list, QXVirtualListViewEventArgs* args) {}
    virtual void itemTouchCancelled(QXVirtualListView* list, QXVirtualListViewEventArgs* args) {}
    virtual void itemTouchEnded(QXVirtualListView* list, QXVirtualListViewEventArgs* args) {}
    // A tap.
    virtual void itemTouchSelected(QXVirtualListView* list, QXVirtualListViewEventArgs* args) {}
    virtual void itemLongTouched(QXVirtualListView* list, QXVirtualListViewEventArgs* args) {}
};

class QXVirtualListView : public engine::Layer, public QXScrollEventListener {
public:
    static constexpr int INVALID_ITEM_INDEX = -1;
    static constexpr float DEFAULT_WAITTIME_NEXTITEM_SELECTED = 1.0f / 30;
    static constexpr float DEFAULT_LONGTOUCH_INTERVAL = 1.0f;
    static constexpr float DEFAULT_ITEMSELECT_ALLOW_MOVE_LENGTH = 10.0f;
    static constexpr float LONGTOUCH_ALLOW_MOVE_LENGTH = 10.0f;

    static QXVirtualListView* create(const engine::Size& viewSize, unsigned poolCount,
                                     const QXVirtualListViewLayoutParam& layout,
                                     QXVirtualListViewEventListener* listener);
    // Asks for the first items, once the list has a parent.
    void start() { updateVisibleItems(); }

    float longTouchInterval = DEFAULT_LONGTOUCH_INTERVAL;                    // seconds; 0: no long touches
    float waitTimeNextItemSelected = DEFAULT_WAITTIME_NEXTITEM_SELECTED;     // seconds
    float itemSelectAllowMoveLength = DEFAULT_ITEMSELECT_ALLOW_MOVE_LENGTH;  // points on each axis

    // Scrolls until the item stands at the view's beginning.
    void showItem(unsigned index, bool animated);
    QXScrollView* getScrollView() const { return scrollView; }
    engine::Node* getListItemContainer() const { return scrollView ? scrollView->getContainer() : nullptr; }
    // The shown item under a point of the world, or INVALID_ITEM_INDEX.
    virtual int getTouchedItemIndex(const engine::Point& point);

    bool scrollViewTouchWillMove(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchForceCancelled() override { scrollViewTouchCancelled(nullptr, nullptr); }
    void scrollViewDidScroll(QXScrollView* view) override;
    void scrollViewSlideBegan(QXScrollView* view) override;
    void scrollViewSlideEnded(QXScrollView* view) override;
    virtual void resetCanRaiseEventForItemSelected(float) { canRaiseEventForItemSelected = true; }
    virtual void longTouchedCalback(float);
    void update(float seconds) override;
    void cleanUp() override;

private:
    using ItemEvent = void (QXVirtualListViewEventListener::*)(QXVirtualListView*,
                                                               QXVirtualListViewEventArgs*);

    void initialize(const engine::Size& viewSize, unsigned poolCount);
    void updateVisibleItems();
    void showVisibleItems();
    void show(int index, bool laterItemNeedsNode);
    void raise(ItemEvent event, engine::Touch* touch, engine::Event* engineEvent);

    struct Slot {
        engine::Ref<engine::Node> node;
        int itemIndex = INVALID_ITEM_INDEX;
    };
    std::vector<Slot> itemNodes;
    std::vector<engine::Rect> itemRects;  // in the item container's space
    std::set<int> shownIndices;
    engine::Layer* itemContainer = nullptr;
    QXScrollView* scrollView = nullptr;                        // a child
    util::Listeners<QXVirtualListViewEventListener> listener;  // one
    std::unique_ptr<QXVirtualListViewItemLocator> locator;
    QXVirtualListViewLayoutParam layout;
    bool updating = false, updateAgain = false;

    int touchedIndex = INVALID_ITEM_INDEX;
    engine::Point touchBeganPoint;
    bool eventHandled = false, longTouchArmed = false, canRaiseEventForItemSelected = true;
};

}  // namespace tamselApp::ui
