// The part of QVListView that stores the items and lays them out.
#include "app/views/list_view.h"

#include <algorithm>

#include "framework/core/platform/log.h"
#include "framework/media/ui/list_geometry.h"

using namespace engine;
using tamselApp::ui::totalLengthOf;

namespace {

constexpr tamselBase::ModuleLog logDebug{"QVListView", 3}, logError{"QVListView", 7};

Size scaledSize(Node* node) {
    return {node->getContentSize().width * node->getScaleX(),
            node->getContentSize().height * node->getScaleY()};
}

}  // namespace

QVListView* QVListView::create(const Point& topLeft, const Size& size) {
    return createWith<QVListView>([&](QVListView& list) {
        list.topLeft_ = topLeft;
        return list.initWithSize(size);
    });
}

bool QVListView::initWithSize(const Size& size) {
    if (!Layer::init()) return false;
    setContentSize(size);
    return true;
}

bool QVListView::setMargin(int top, int left, int bottom, int right) {
    return set(margins_, {.top = static_cast<float>(top),
                          .left = static_cast<float>(left),
                          .right = static_cast<float>(right),
                          .bottom = static_cast<float>(bottom)});
}

void QVListView::getMargin(int* top, int* left, int* bottom, int* right) const {
    *top = static_cast<int>(margins_.top);
    *left = static_cast<int>(margins_.left);
    *bottom = static_cast<int>(margins_.bottom);
    *right = static_cast<int>(margins_.right);
}

// ---- Items

void QVListView::addItem(Node* node) {
    if (!node) return logError("addItem item is NULL.");
    items_.emplace_back(node);
}

Node* QVListView::getItemAtIndex(unsigned index) const {
    return index < items_.size() ? items_[index].get() : nullptr;
}

Node* QVListView::getItemByTag(int tag) const {
    const auto found = std::ranges::find(items_, tag, [](const Ref<Node>& node) { return node->getTag(); });
    return found == items_.end() ? nullptr : found->get();
}

void QVListView::getItemList(std::vector<Node*>& nodes) const {
    nodes.clear();
    for (const Ref<Node>& node : items_) nodes.push_back(node.get());
}

// ---- Building

void QVListView::buildListView() {
    const float fractionX = getScrollPerX(), fractionY = getScrollPerY();
    if (!scrollView_) scrollView_ = QVScrollView::create(getContentSize());
    if (!items_.empty()) layOut();

    if (!std::exchange(built_, true)) {
        setPosition(topLeft_.x, topLeft_.y - scrollView_->getContentSize().height);
        scrollView_->mDirection = direction_;
        scrollView_->buildScrollView();
        scrollView_->registerEventHandler(this);
        addChild(scrollView_.get());
    }
    logDebug("scrollPer (%f,%f)", fractionX, fractionY);
    setScrollPerX(fractionX);
    setScrollPerY(fractionY);
}

void QVListView::layOut() {
    if (!variableSizes_)
        buildItem();
    else if (direction_ == QVScrollView::kVertical)
        buildItemVariableSize();
    else if (direction_ == QVScrollView::kHorizontal)
        buildItemVariableSize2();
}

Size QVListView::beginLayout(const Size& content) {
    scrollView_->setContainerSize(
        {margins_.left + content.width + margins_.right, margins_.top + content.height + margins_.bottom});
    cellOrigins_.clear();
    return scrollView_->getContainer()->getContentSize();
}

// Positions the next item as if it had the size and the anchor point of `model`.
void QVListView::placeItem(Node* node, const Point& origin, Node* model) {
    const Size size = scaledSize(model);
    const Point anchor = model->getAnchorPoint();
    node->setPosition(origin + Point{anchor.x * size.width, anchor.y * size.height});
    cellOrigins_.push_back(origin);
    if (cellOrigins_.size() <= attached_) return;
    scrollView_->getContainer()->addChild(node);
    ++attached_;
}

void QVListView::buildItem() {
    Node* const first = items_.front().get();
    const Size cell = scaledSize(first);
    const std::size_t rows = (items_.size() + columns_ - 1) / columns_;
    Size content;
    if (direction_ == QVScrollView::kVertical)
        content = {cell.width, totalLengthOf(rows, cell.height, static_cast<float>(intervalV_))};
    if (direction_ == QVScrollView::kHorizontal)
        content = {totalLengthOf(columns_, cell.width, static_cast<float>(intervalH_)), cell.height};

    const Point firstOrigin{margins_.left, beginLayout(content).height - margins_.top - cell.height};
    const Size step{cell.width + static_cast<float>(intervalH_),
                    cell.height + static_cast<float>(intervalV_)};
    for (std::size_t index = 0; index < items_.size(); ++index) {
        const auto row = static_cast<float>(index / columns_), column = static_cast<float>(index % columns_);
        placeItem(items_[index].get(), firstOrigin + Point{column * step.width, -row * step.height}, first);
    }
}

void QVListView::buildItemVariableSize() {
    if (direction_ == QVScrollView::kHorizontal)
        return logError("current list mode horizontal. variable size mode is Vertical only.");
    Size content{scaledSize(items_.front().get()).width,
                 totalLengthOf(items_.size(), 0, static_cast<float>(intervalV_))};
    for (const Ref<Node>& node : items_) content.height += scaledSize(node.get()).height;

    float y = beginLayout(content).height - margins_.top;
    for (const Ref<Node>& node : items_) {
        y -= scaledSize(node.get()).height;
        placeItem(node.get(), {margins_.left, y}, node.get());
        y -= static_cast<float>(intervalV_);
    }
}

// The items are side by side, but the gap between them is `intervalV_`, as in vertical lists.
void QVListView::buildItemVariableSize2() {
    constexpr float kCellHeight = 50;
    Size content{totalLengthOf(items_.size(), 0, static_cast<float>(intervalV_)),
                 scaledSize(items_.front().get()).height};
    for (const Ref<Node>& node : items_) content.width += scaledSize(node.get()).width;

    const Size container = beginLayout(content);
    float x = container.width - margins_.left;
    for (const Ref<Node>& node : items_) {
        x -= scaledSize(node.get()).width;
        placeItem(node.get(), {x, container.height - margins_.top - kCellHeight}, node.get());
        x -= static_cast<float>(intervalV_);
    }
}

// ---- Scrolling

bool QVListView::setScrollPerX(float fraction) {
    if (built_) scrollView_->setScrollPerX(fraction);
    return built_;
}

bool QVListView::setScrollPerY(float fraction) {
    if (built_) scrollView_->setScrollPerY(fraction);
    return built_;
}

bool QVListView::setShowItem(unsigned index, bool animated) {
    if (index >= cellOrigins_.size()) return false;
    Size offset{scrollView_->getScrollOffsetX(), scrollView_->getScrollOffsetY()};
    if (direction_ == QVScrollView::kVertical)
        offset.height = cellOrigins_[index].y;
    else if (direction_ == QVScrollView::kHorizontal)
        offset.width = cellOrigins_[index].x;
    else
        return false;
    scrollView_->updateContainerPosition(offset, animated);
    return true;
}

void QVListView::showItemsNear(const Size& offset) {
    const Size view = scrollView_->getContentSize();
    for (const Ref<Node>& node : items_) {
        if (direction_ == QVScrollView::kVertical)
            node->setVisible(std::abs(node->getPositionY() - offset.height) < 2 * view.height);
        if (direction_ == QVScrollView::kHorizontal)
            node->setVisible(std::abs(node->getPositionX() - offset.width) <= 2 * view.width);
    }
}

void QVListView::scrollViewDidScroll(QVScrollView* view) {
    showItemsNear({view->getScrollOffsetX(), view->getScrollOffsetY()});
    listeners_.each([&](QVListViewEventListener* listener) { listener->listViewDidScroll(this, view); });
}
