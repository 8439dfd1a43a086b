// Lists in a grid of equal cells: rows of a fixed number of columns, or columns of a fixed number of rows.
#pragma once

#include <algorithm>

#include "framework/media/ui/list_view.h"

namespace tamselApp::ui {

// Filled left to right, then downward.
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

// Filled top to bottom, then rightward.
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
