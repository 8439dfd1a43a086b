#include "framework/media/ui/virtual_list_layout.h"

#include <algorithm>

#include "framework/media/ui/list_geometry.h"
#include "framework/media/ui/scroll_view.h"

namespace tamselApp::ui {

using engine::Rect;
using engine::Size;

// Returns how many rows or columns the items need, rounded up.
static int countLines(unsigned items, int perLine) {
    const auto each = static_cast<unsigned>(perLine);
    return static_cast<int>(items / each + (items % each != 0));
}

static Rect cellAt(const QXVirtualListViewLayoutParam& layout, unsigned row, unsigned column) {
    const auto r = static_cast<float>(row), c = static_cast<float>(column);
    const Size size = layout.itemSize;
    return {layout.leftMargin + c * (size.width + layout.columnSpacing),
            -(layout.topMargin + (r + 1) * size.height + r * layout.rowSpacing), size.width, size.height};
}

std::unique_ptr<QXVirtualListViewItemLocator> QXVirtualListViewItemLocator::createFor(int kind) {
    if (kind == QXScrollView::VERTICAL) return std::make_unique<QXVirtualListViewVerticalItemLocator>();
    if (kind == QXScrollView::HORIZONTAL) return std::make_unique<QXVirtualListViewHorizontalItemLocator>();
    return std::make_unique<QXVirtualListViewItemLocator>();
}

void QXVirtualListViewItemLocator::locateNodeBounds(QXVirtualListViewLayoutParam& layout,
                                                    std::vector<Rect>& rects) {
    rects.assign(layout.itemCount, Rect());
}

void QXVirtualListViewVerticalItemLocator::locateNodeBounds(QXVirtualListViewLayoutParam& layout,
                                                            std::vector<Rect>& rects) {
    QXVirtualListViewItemLocator::locateNodeBounds(layout, rects);
    layout.columnCount = std::max(layout.columnCount, 1);
    layout.rowCount = countLines(layout.itemCount, layout.columnCount);
    const auto columns = static_cast<unsigned>(layout.columnCount);
    for (unsigned i = 0; i < layout.itemCount; ++i) rects[i] = cellAt(layout, i / columns, i % columns);
}

void QXVirtualListViewHorizontalItemLocator::locateNodeBounds(QXVirtualListViewLayoutParam& layout,
                                                              std::vector<Rect>& rects) {
    QXVirtualListViewItemLocator::locateNodeBounds(layout, rects);
    layout.rowCount = std::max(layout.rowCount, 1);
    layout.columnCount = countLines(layout.itemCount, layout.rowCount);
    const auto rows = static_cast<unsigned>(layout.rowCount);
    for (unsigned i = 0; i < layout.itemCount; ++i) rects[i] = cellAt(layout, i % rows, i / rows);
}

Size QXVirtualListViewItemLocator::getScrollViewContentSize(QXVirtualListViewLayoutParam& layout,
                                                            const Size& viewSize) {
    layout.columnCount = std::max(layout.columnCount, 1);
    const int rows = countLines(layout.itemCount, layout.columnCount);
    // A horizontal list has a fixed number of rows. Don't derive it from the number of columns: 5 items in 4
    // rows fill 2 columns, but 5 items in 2 columns need only 3 rows.
    layout.rowCount = layout.kind == QXScrollView::HORIZONTAL ? std::max(layout.rowCount, rows) : rows;
    const float width = layout.leftMargin + layout.rightMargin +
                        totalLengthOf(layout.columnCount, layout.itemSize.width, layout.columnSpacing);
    const float height = layout.topMargin + layout.bottomMargin +
                         totalLengthOf(layout.rowCount, layout.itemSize.height, layout.rowSpacing);
    return {std::max(width, viewSize.width), std::max(height, viewSize.height)};
}

void QXVirtualListViewItemLocator::setupScrollView(const QXVirtualListViewLayoutParam& layout,
                                                   QXScrollView* view) {
    view->direction = static_cast<QXScrollView::DIRECTION>(layout.kind & QXScrollView::BOTH);
}

}  // namespace tamselApp::ui
