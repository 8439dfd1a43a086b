#include "framework/media/ui/grid_list_views.h"

#include "framework/media/ui/list_geometry.h"

namespace tamselApp::ui {

using engine::Rect;
using engine::Size;

QXVerticalMultiColumnView* QXVerticalMultiColumnView::create(const Size& listSize, unsigned columns) {
    return createList<QXVerticalMultiColumnView>(listSize, columns);
}

void QXVerticalMultiColumnView::locateNextItem(QXListViewItem* previous, QXListViewItem* item) {
    if (!previous) return placeItemBelow(item, marginLeft, -marginTop);
    const Rect before = previous->getBoundingBox();
    const bool beginsRow = (previous->getIndex() + 1) % columns_ == 0;
    if (beginsRow)
        placeItemBelow(item, marginLeft, before.getMinY() - static_cast<float>(itemIntervalV));
    else
        placeItem(item, before.getMaxX() + static_cast<float>(itemIntervalH), before.getMinY());
}

Size QXVerticalMultiColumnView::getFullContentSize(const Items& items) {
    const Size cell = items.empty() ? Size() : items.front()->getBoundingBox().size;
    const std::size_t rows = (items.size() + columns_ - 1) / columns_;
    const std::size_t columns = std::min<std::size_t>(items.size(), columns_);
    return {std::max(marginLeft + marginRight + totalLengthOf(columns, cell.width, itemIntervalH),
                     getListSize().width),
            marginTop + marginBottom + totalLengthOf(rows, cell.height, itemIntervalV)};
}

QXHorizontalMultiRowView* QXHorizontalMultiRowView::create(const Size& listSize, unsigned rows) {
    return createList<QXHorizontalMultiRowView>(listSize, rows);
}

void QXHorizontalMultiRowView::locateNextItem(QXListViewItem* previous, QXListViewItem* item) {
    if (!previous) return placeItemBelow(item, marginLeft, -marginTop);
    const Rect before = previous->getBoundingBox();
    const bool beginsColumn = (previous->getIndex() + 1) % rows_ == 0;
    if (beginsColumn)
        placeItemBelow(item, before.getMaxX() + static_cast<float>(itemIntervalH), -marginTop);
    else
        placeItemBelow(item, before.getMinX(), before.getMinY() - static_cast<float>(itemIntervalV));
}

Size QXHorizontalMultiRowView::getFullContentSize(const Items& items) {
    const Size cell = items.empty() ? Size() : items.front()->getBoundingBox().size;
    const std::size_t columns = (items.size() + rows_ - 1) / rows_;
    const std::size_t rows = std::min<std::size_t>(items.size(), rows_);
    return {marginLeft + marginRight + totalLengthOf(columns, cell.width, itemIntervalH),
            marginTop + marginBottom + totalLengthOf(rows, cell.height, itemIntervalV)};
}

}  // namespace tamselApp::ui
