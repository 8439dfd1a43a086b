#include "play/stage/scrolling.h"

#include <algorithm>

#include "play/stage/style.h"

namespace stage {

using namespace engine;

void addScrollBar(Node* list, tamselApp::ui::QXScrollView* view) {
    constexpr float kWidth = 6, kShortest = 32, kFingerWidths = 5;
    const float seen = view->getContentSize().height, whole = view->getContainer()->getContentSize().height;
    const float length = std::max(kShortest, seen * seen / std::max(whole, seen));
    NinePartSprite* const picture = stretched("stage_bar.png", {kWidth, length});
    picture->setAnchorPoint({0.5f, 0.5f});
    auto* const bar = tamselApp::ui::QXScrollBar::create(view, picture);
    bar->setPointX(view->getContentSize().width - kWidth / 2);
    bar->setTopMargin(length / 2);
    bar->setBottomMargin(length / 2);
    bar->enableBarTouch(kFingerWidths);
    list->addChild(bar, 1);
}

}  // namespace stage
