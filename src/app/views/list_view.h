// Nodes in a grid, or in a line of different sizes, on a QVScrollView; touches become events of the touched
// item. It is set up, filled and built, in this order, and built again after more items.
#pragma once

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "app/views/scroll_view.h"

class QVListView;

struct QVListViewItem {
    engine::Node* node = nullptr;
    unsigned index = 0;
};

struct QVListViewEventArgs {
    engine::Touch* touch = nullptr;  // both null for a long touch and for a touch that was dropped
    engine::Event* event = nullptr;
    QVListViewItem item;
    // Set by a listener that wants no more of this touch. Later listeners find it set.
    bool mIsHandled = false;
};

class QVListViewEventListener : public tamselApp::util::ListenerBase<QVListViewEventListener> {
public:
    virtual ~QVListViewEventListener() = default;
    virtual void listViewDidScroll(const QVListView* list, QVScrollView* view) {}
    virtual void itemTouchBegan(const QVListView* list, QVListViewEventArgs* args) {}
    virtual void itemTouchCancelled(const QVListView* list, QVListViewEventArgs* args) {}
    virtual void itemTouchEnded(const QVListView* list, QVListViewEventArgs* args) {}
    // A tap; after its end.
    virtual void itemTouchSelected(const QVListView* list, QVListViewEventArgs* args) {}
    virtual void itemLongTouched(const QVListView* list, QVListViewEventArgs* args) {}
};

class QVListView : public engine::Layer, public QVScrollEventListener {
public:
    // `topLeft`: where the first build puts that corner of the list.
    static QVListView* create(const engine::Point& topLeft, const engine::Size& size);
    virtual bool initWithSize(const engine::Size& size);

    // ---- Layout, in points. These five are refused once the list is built.
    bool setDirection(QVScrollView::Direction direction) { return set(direction_, direction); }
    bool setMaxColumn(unsigned count) { return set(columns_, std::max(count, 1u)); }
    bool setItemIntervalV(int gap) { return set(intervalV_, gap); }
    bool setItemIntervalH(int gap) { return set(intervalH_, gap); }
    bool setMargin(int top, int left, int bottom, int right);
    // Off: all cells are like the first item. On: one item beside the other, each as large as it is.
    void setAllowVariableSizeItem(bool allow) { variableSizes_ = allow; }
    unsigned getMaxColumn() const { return columns_; }
    int getItemIntervalV() const { return intervalV_; }
    int getItemIntervalH() const { return intervalH_; }
    void getMargin(int* top, int* left, int* bottom, int* right) const;
    bool isAllowVariableSizeItem() const { return variableSizes_; }

    // ---- Items
    void addItem(engine::Node* node);
    // Keeps the fractions scrolled.
    void buildListView();
    unsigned getItemCount() const { return static_cast<unsigned>(items_.size()); }
    // Null when there is none.
    engine::Node* getItemAtIndex(unsigned index) const;
    engine::Node* getItemByTag(int tag) const;
    void getItemList(std::vector<engine::Node*>& nodes) const;

    // ---- Scrolling. Before the first build there is no scroll view: it reads as top left and can't be set.
    QVScrollView* getScrollView() const { return scrollView_.get(); }
    float getScrollPerX() const { return built_ ? scrollView_->getScrollPerX() : 0; }
    float getScrollPerY() const { return built_ ? scrollView_->getScrollPerY() : 1; }
    bool setScrollPerX(float fraction);
    bool setScrollPerY(float fraction);
    // Brings its cell to the lower or left edge, even where that leaves empty space.
    virtual bool setShowItem(unsigned index, bool animated);
    virtual bool isOperating() { return isMoving() || isSwiping() || isSliding(); }
    virtual bool isMoving() { return scrollView_ && scrollView_->isMoving(); }
    virtual bool isSwiping() { return scrollView_ && scrollView_->isTouching(); }
    virtual bool isSliding() { return scrollView_ && scrollView_->isSliding(); }

    // ---- Touches
    void registerEventHandler(QVListViewEventListener* listener);
    // Seconds; 0 or less is no long touches.
    float getLongTouchInterval() const { return longTouchInterval_; }
    void setLongTouchInterval(float seconds) { longTouchInterval_ = seconds; }

    void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchForceCancelled() override { scrollViewTouchCancelled(nullptr, nullptr); }
    void scrollViewDidScroll(QVScrollView* view) override;

protected:
    virtual void buildItem();
    virtual void buildItemVariableSize();   // downwards
    virtual void buildItemVariableSize2();  // from right to left
    virtual std::optional<QVListViewItem> getTouchedItem(const engine::Touch* touch) const;
    // Hides those that are two views or more away from that offset.
    void showItemsNear(const engine::Size& offset);

    engine::Point topLeft_;
    QVScrollView::Direction direction_ = QVScrollView::kVertical;
    unsigned columns_ = 1;
    int intervalV_ = 0, intervalH_ = 0;
    struct Margins {
        float top = 0, left = 0, right = 0, bottom = 0;
    } margins_;

    std::vector<engine::Ref<engine::Node>> items_;
    std::vector<engine::Point> cellOrigins_;  // lower left corners, of the items that are laid out
    engine::Point touchStart_;
    tamselApp::util::Listeners<QVListViewEventListener> listeners_;

private:
    using ItemEvent = void (QVListViewEventListener::*)(const QVListView*, QVListViewEventArgs*);
    enum class Audience { All, Unhandled };

    template <class T>
    bool set(T& setting, const T& value) {
        if (!built_) setting = value;
        return !built_;
    }
    void layOut();
    // Gives the size that the container gets for that content.
    engine::Size beginLayout(const engine::Size& content);
    void placeItem(engine::Node* node, const engine::Point& origin, engine::Node* model);
    void raise(ItemEvent event, QVListViewEventArgs& args, Audience audience);
    void longTouchedCalback(float);
    void resetCanRaiseEventForItemSelected(float) { canSelect_ = true; }

    engine::Ref<QVScrollView> scrollView_;  // a child, once built
    bool variableSizes_ = false, built_ = false;
    std::size_t attached_ = 0;  // so many items have been added to the container

    std::optional<QVListViewItem> touched_;
    std::map<const QVListViewEventListener*, bool> handled_;
    float longTouchInterval_ = -1;
    bool fingerHasNotMoved_ = true, canSelect_ = true;
};
