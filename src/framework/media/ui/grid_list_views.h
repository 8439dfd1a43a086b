// Lists that arrange items of equal size in a grid, with a fixed number of either columns or rows.
#pragma once

#include <algorithm>

#include "framework/media/ui/list_view.h"

namespace tamselApp::ui {

// Fills the grid row by row, from left to right.
class QXVerticalMultiColumnView : public QXListView {
public:
    static QXVerticalMultiColumnView* create(const engine::Size& listSize, unsigned columns);
    QXVerticalMultiColumnView(const engine::Size& listSize, unsigned columns)
        : QXListView(listSize), columns_(std::max(columns, 1u)) {}

protected:
    void initializeScrollView(QXScrollView* view) override { view->direction = QXScrollView::VERTICAL; }
    void locateNextItem(QXListViewItem* previous, QXListViewItem* item) override;
    engine::Size getFullContentSize(const Items& items) override;

private:
    unsigned columns_;
};

// Fills the grid column by column, from top to bottom.
class QXHorizontalMultiRowView : public QXListView {
public:
    static QXHorizontalMultiRowView* create(const engine::Size& listSize, unsigned rows);
    QXHorizontalMultiRowView(const engine::Size& listSize, unsigned rows)
        : QXListView(listSize), rows_(std::max(rows, 1u)) {}

protected:
    void initializeScrollView(QXScrollView* view) override { view->direction = QXScrollView::HORIZONTAL; }
    void locateNextItem(QXListViewItem* previous, QXListViewItem* item) override;
    engine::Size getFullContentSize(const Items& items) override;

private:
    unsigned rows_;
};

}  // namespace tamselApp::ui
