#include "battle/results/result_page.h"

#include "app/widgets/screen.h"

using namespace engine;

bool ResultPage::initPage(BattleResultLayer* sequencer, const BattleClearResultData& result) {
    if (!sequencer || !init()) return false;
    mSequencer = sequencer;
    mResult = result;
    screen::enableSingleTouches(this);
    return true;
}

Node* ResultPage::addTitle(const char* picture) {
    Node* const title = screen::addPicture(this, picture);
    title->setPosition(screen::centre().x, screen::size().height - 0.55f * title->getContentSize().height);
    return title;
}
