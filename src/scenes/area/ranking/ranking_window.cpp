#include "scenes/area/ranking/ranking_window.h"

#include "app/widgets/interaction_control.h"
#include "scenes/area/ranking/ranking_utility.h"

using namespace engine;
using tamselApp::ui::QXVerticalListView;

namespace {

constexpr Point kBottomCentre{160, 110}, kButtonsAt{286, 110}, kBodyAt{160, 182}, kListInBody{-150, -20};
constexpr int kRowGap = 3;

}  // namespace

bool RankingWindow::addFrame(int tag) {
    frame_ = screen::add(this, RankingUtility::createBGWindow(closedSize_),
                         {.at = kBottomCentre, .z = tag, .tag = tag});
    return frame_ != nullptr;
}

void RankingWindow::addTitle(const std::string& picture, const Point& anchor, int tag) {
    title_ = screen::addPicture(this, picture, {.anchor = anchor, .z = tag, .tag = tag});
    repositionTitle();
}

Node* RankingWindow::addButtons(int tag) {
    return screen::add(this,
                       RankingUtility::createWindowButton({this, &RankingWindow::pushOpenedButton},
                                                          {this, &RankingWindow::pushClosedButton}),
                       {.at = kButtonsAt, .z = tag, .tag = tag});
}

Node* RankingWindow::addBody(int tag) {
    return screen::add(this, Node::create(), {.at = kBodyAt, .z = tag, .tag = tag});
}

QXVerticalListView* RankingWindow::addList(Node* body, float height, int tag) {
    list_ = screen::add(body, QXVerticalListView::create({openedSize_.width, height}, false),
                        {.at = kListInBody, .tag = tag, .hidden = true});
    list_->itemIntervalV = kRowGap;
    scrollTouchEnabled(false);
    return list_;
}

void RankingWindow::setVisible(bool visible) {
    Layer::setVisible(visible);
    scrollTouchEnabled(visible && isOpen_);
}

void RankingWindow::setOpen(bool open) {
    isOpen_ = open;
    frame_->setContentSize(open ? openedSize_ : closedSize_);
    repositionTitle();
    togglePartsVisible();
    scrollTouchEnabled(open && isVisible());
}

void RankingWindow::repositionTitle() {
    title_->setPosition(kBottomCentre.x, kBottomCentre.y + frame_->getContentSize().height);
}

void RankingWindow::scrollTouchEnabled(bool enabled) {
    if (list_) InteractionLock::setTouchEnabled(list_->getScrollView(), enabled);
}
