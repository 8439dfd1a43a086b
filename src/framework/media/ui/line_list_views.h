// Lists in one line: top to bottom, or left to right. Both can go round: rows that scroll far out on one side
// come in again on the other, so that the list never ends.
#pragma once

#include <deque>

#include "framework/media/ui/list_view.h"

namespace tamselApp::ui {

// What both have in common.
class LineListView : public QXListView {
public:
    void clearListItem(bool deleteItems) override;
    // Going round it moves the rows that are half a round away; otherwise it lays out all of them.
    void relocate() override;
    virtual void updateForRelocate(float) { relocate(); }

protected:
    LineListView(const engine::Size& listSize, QXScrollView::DIRECTION axis, bool loop)
        : QXListView(listSize), axis_(axis), loop_(loop) {}
    bool isLoop() const { return loop_; }
    void initializeScrollView(QXScrollView* view) override;
    bool showItemImpl(unsigned index, bool animated) override {
        return scrollTo(index, axis_, !loop_, animated);
    }
    void addItemImpl(QXListViewItem* item) override;
    bool canSortItem() override { return !loop_; }

private:
    // Along the way of the rows, from the list's lower-left corner.
    float distanceInScrollDirection(const QXListViewItem* item) const;

    std::deque<QXListViewItem*> displayOrder_;  // as the rows stand now; only when going round
    QXScrollView::DIRECTION axis_;
    bool loop_;
};

class QXVerticalListView : public LineListView {
public:
    static QXVerticalListView* create(const engine::Size& listSize, bool loop);
    QXVerticalListView(const engine::Size& listSize, bool loop)
        : LineListView(listSize, QXScrollView::VERTICAL, loop) {}
    void enter() override;

protected:
    void locateNextItem(QXListViewItem* previous, QXListViewItem* item) override;
    void locatePrevItem(QXListViewItem* next, QXListViewItem* item) override;
    engine::Size getFullContentSize(const Items& items) override;
};

class QXHorizontalListView : public LineListView {
public:
    static QXHorizontalListView* create(const engine::Size& listSize, bool loop);
    QXHorizontalListView(const engine::Size& listSize, bool loop)
        : LineListView(listSize, QXScrollView::HORIZONTAL, loop) {}
    void enter() override;
    void update(float seconds) override { updateForRelocate(seconds); }

protected:
    void locateNextItem(QXListViewItem* previous, QXListViewItem* item) override;
    void locatePrevItem(QXListViewItem* next, QXListViewItem* item) override;
    engine::Size getFullContentSize(const Items& items) override;
};

}  // namespace tamselApp::ui
