#include "battle/results/drop_chain.h"

#include <algorithm>
#include <utility>

#include "battle/results/result_parts.h"

using namespace engine;

namespace BattleResultParts {

void DropChain::setPresentationParent(Node& stage, int z) {
    mStage = &stage;
    mStageZ = z;
}

void DropChain::openInTurn(const std::vector<DropIcon*>& icons) {
    mChain = icons;
    AppearEndCallbackHandler* nextHandler = this;
    for (auto icon = mChain.rbegin(); icon != mChain.rend(); nextHandler = *icon++) {
        (*icon)->mAppearEndHandler = nextHandler;
        (*icon)->mNewUnitHandler = this;
    }
    nextUnit();
}

void DropChain::nextUnit() {
    const auto closed = std::ranges::find_if_not(mChain, &DropIcon::isAppear);
    closed != mChain.end() ? (*closed)->appear() : appearEnd();
}

void DropChain::getNewUnit(std::uint64_t userCardId) {
    mPresentation = screen::add(mStage, NewUnitViewLayer::create(userCardId, this),
                                {.at = mStage->convertToNodeSpace(screen::centre()), .z = mStageZ});
    mPresentation ? mPresentation->start() : nextUnit();
}

bool DropChain::touch() {
    if (!mPresentation || !mPresentation->isEnd()) return false;
    mPresentation->viewDetail();
    return true;
}

// The presentation ends with a black screen, which is faded out here.
void DropChain::gachaUnitViewFinish() {
    constexpr float kFromBlack = 0.2f;
    std::exchange(mPresentation, nullptr)->removeFromParent();
    Node* const black = screen::add(mStage, ColorLayer::create({0, 0, 0, kOpaque}),
                                    {.at = mStage->convertToNodeSpace({}), .z = mStageZ});
    black->runAction(Sequence::create({FadeOut::create(kFromBlack), screen::call([this, black] {
                                           black->removeFromParent();
                                           nextUnit();
                                       })}));
}

}  // namespace BattleResultParts
