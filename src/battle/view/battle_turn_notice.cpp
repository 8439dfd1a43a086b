#include "battle/view/battle_turn_notice.h"

#include <algorithm>

#include "engine/nodes/sprite.h"

using namespace engine;

BattleTurnNotice* BattleTurnNotice::create() {
    return createWith<BattleTurnNotice>([](BattleTurnNotice& notice) {
        notice.scheduleUpdate();
        return true;
    });
}

Node* BattleTurnNotice::holder() const {
    const auto* const face = dynamic_cast<const Sprite*>(getParent());
    return face ? face->getParent() : nullptr;
}

void BattleTurnNotice::setZOrderUp() {
    constexpr int kOverNeighbours = 2;
    if (!holder()) return;
    mSavedZOrder = holder()->getZOrder();
    holder()->setZOrder(mSavedZOrder + kOverNeighbours);
}

void BattleTurnNotice::update(float seconds) {
    constexpr float kMinScale = 1, kMaxScale = 1.1f, kPerSecond = 0.15f;
    const float change = seconds * (mPhase == Phase::Growing ? kPerSecond : -kPerSecond);
    mScale = std::clamp(mScale + change, kMinScale, kMaxScale);
    if (mScale == kMaxScale) mPhase = Phase::Shrinking;
    if (mScale == kMinScale) mPhase = Phase::Growing;
    if (holder()) getParent()->setScale(mScale);
}

void BattleTurnNotice::exit() {
    Node::exit();
    reset();
}

void BattleTurnNotice::reset() {
    if (!holder()) return;
    getParent()->setScale(1);
    holder()->setZOrder(mSavedZOrder);
}
