#include "app/views/standard_lists.h"

#include "app/widgets/screen.h"
#include "client/storage/zq_common_data.h"

using namespace engine;
using tamselApp::ui::QXVerticalListView;

namespace {

constexpr Size kListSize{320, ZQCommonData::SCROLL_VIEW_HEIGHT};

}  // namespace

VantoLayerFactory* VantoLayerFactory::getInstance() {
    static VantoLayerFactory instance;
    return &instance;
}

QVListView* VantoLayerFactory::createQVListView() {
    constexpr Point kBelowHeader{0, 520};
    return QVListView::create(kBelowHeader, kListSize);
}

QXVerticalListView* VantoLayerFactory::createQXVerticalListView() {
    return QXVerticalListView::create(kListSize, false);
}

QVListView* BaseListViewLayer::setDefaultQVListView() {
    constexpr int kTop = 15, kLeft = 18, kBottom = 40;
    qvList_ = VantoLayerFactory::createQVListView();
    qvList_->setMargin(kTop, kLeft, kBottom, 0);
    return qvList_.get();
}

QXVerticalListView* BaseListViewLayer::setDefaultQXListView() {
    constexpr float kHeaderAndFooter = 100;
    constexpr int kGap = 10;
    qxList_ = QXVerticalListView::create({kListSize.width, screen::size().height - kHeaderAndFooter}, false);
    qxList_->itemIntervalV = kGap;
    return qxList_.get();
}
