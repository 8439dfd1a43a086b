// Where the items of a virtual list stand: a regular grid, computed once.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/geometry.h"

namespace tamselApp::ui {

class QXScrollView;

struct QXVirtualListViewLayoutParam {
    int kind = 0;  // 1 scrolls vertically, 2 horizontally; anything else lays out nothing
    float rowSpacing = 0, columnSpacing = 0;
    unsigned itemCount = 0;
    engine::Size itemSize;
    int rowCount = 0;     // given for a horizontal list, computed otherwise
    int columnCount = 0;  // given for a vertical list, computed otherwise
    float leftMargin = 0, rightMargin = 0, topMargin = 0, bottomMargin = 0;
};

class QXVirtualListViewItemLocator {
public:
    virtual ~QXVirtualListViewItemLocator() = default;
    static std::unique_ptr<QXVirtualListViewItemLocator> createFor(int kind);

    // One rectangle for each item, hanging below y = 0.
    virtual void locateNodeBounds(QXVirtualListViewLayoutParam& layout, std::vector<engine::Rect>& rects);
    // Never smaller than the view.
    virtual engine::Size getScrollViewContentSize(QXVirtualListViewLayoutParam& layout,
                                                  const engine::Size& viewSize);
    virtual void setupScrollView(const QXVirtualListViewLayoutParam& layout, QXScrollView* view);
};

// Rows from top to bottom, each filled from left to right.
class QXVirtualListViewVerticalItemLocator : public QXVirtualListViewItemLocator {
public:
    void locateNodeBounds(QXVirtualListViewLayoutParam& layout, std::vector<engine::Rect>& rects) override;
};

// Columns from left to right, each filled from top to bottom.
class QXVirtualListViewHorizontalItemLocator : public QXVirtualListViewItemLocator {
public:
    void locateNodeBounds(QXVirtualListViewLayoutParam& layout, std::vector<engine::Rect>& rects) override;
};

}  // namespace tamselApp::ui
