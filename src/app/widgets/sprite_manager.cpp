#include "app/widgets/sprite_manager.h"

#include <algorithm>

#include "app/widgets/buttons.h"
#include "engine/nodes/progress_bar.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

// ---- Children

void SpriteManager::addChild(Node* node, int z, int tag) {
    if (parent_) parent_->addChild(node, z, tag);
}

void SpriteManager::removeChild(Node* node, bool cleanUp) {
    if (parent_ && node) parent_->removeChild(node, cleanUp);
}

bool SpriteManager::isHit(int tag, const Point& point) const {
    const Node* const node = getNodeByTag(tag);
    return node && node->getBoundingBox().containsPoint(point);
}

// ---- Properties

Point SpriteManager::getPosition(int tag) const {
    const Node* const node = getNodeByTag(tag);
    return node ? node->getPosition() : Point{};
}

void SpriteManager::setPosition(int tag, const Point& point) {
    if (Node* const node = getNodeByTag(tag)) node->setPosition(point);
}

void SpriteManager::setPositionList(Tags tags, const Point& point) {
    for (const int tag : tags) setPosition(tag, point);
}

void SpriteManager::setScale(int tag, float scale) {
    if (Node* const node = getNodeByTag(tag)) node->setScale(scale);
}

void SpriteManager::setVisible(int tag, bool visible) {
    if (Node* const node = getNodeByTag(tag)) node->setVisible(visible);
}

void SpriteManager::setVisibleList(Tags tags, bool visible) {
    for (const int tag : tags) setVisible(tag, visible);
}

void SpriteManager::setAlpha(int tag, unsigned char opacity) {
    if (auto* const node = dynamic_cast<Tinted*>(getNodeByTag(tag))) node->setOpacity(opacity);
}

void SpriteManager::setAlphaList(Tags tags, unsigned char opacity) {
    for (const int tag : tags) setAlpha(tag, opacity);
}

void SpriteManager::setColor(int tag, const Color& color) {
    if (auto* const node = dynamic_cast<Tinted*>(getNodeByTag(tag))) node->setColor(color);
}

void SpriteManager::setGrayColor(int tag) {
    setColor(tag, ZQButton::kInactiveColor);
}

// ---- Actions

void SpriteManager::runAction(int tag, IntervalAction* action, bool forever) {
    action->setTag(tag);
    if (Node* const node = getNodeByTag(tag))
        node->runAction(forever ? RepeatForever::create(action) : action);
}

void SpriteManager::movingTo(int tag, const Point& point, float duration, bool forever) {
    runAction(tag, MoveTo::create(duration, point), forever);
}

void SpriteManager::movingBy(int tag, const Point& offset, float duration, bool forever) {
    runAction(tag, MoveBy::create(duration, offset), forever);
}

void SpriteManager::rotateTo(int tag, float degrees, float duration, bool forever) {
    runAction(tag, RotateTo::create(duration, degrees), forever);
}

void SpriteManager::rotateBy(int tag, float degrees, float duration, bool forever) {
    runAction(tag, RotateBy::create(duration, degrees), forever);
}

void SpriteManager::scaleTo(int tag, float scale, float duration, bool forever) {
    runAction(tag, ScaleTo::create(duration, scale), forever);
}

void SpriteManager::scaleBy(int tag, float factor, float duration, bool forever) {
    runAction(tag, ScaleBy::create(duration, factor), forever);
}

void SpriteManager::blink(int tag, float duration, int times, bool forever) {
    runAction(tag, Blink::create(duration, times), forever);
}

void SpriteManager::progressBarAnim(int tag, float duration, float fromPercent, float toPercent) {
    runAction(tag, ProgressFromTo::create(duration, fromPercent, toPercent), false);
}

void SpriteManager::stopAction(int tag) {
    if (Node* const node = getNodeByTag(tag)) node->stopActionByTag(tag);
}

bool SpriteManager::isAnimEnd(int tag) const {
    const Node* const node = getNodeByTag(tag);
    return !node || !node->getActionByTag(tag);
}

bool SpriteManager::isAnimListEnd(Tags tags) const {
    return std::ranges::all_of(tags, [this](int tag) { return isAnimEnd(tag); });
}

// ---- Lists

void SpriteManager::movingListTo(Tags tags, const Point& point, float duration, bool forever) {
    for (const int tag : tags) movingTo(tag, point, duration, forever);
}

void SpriteManager::movingListBy(Tags tags, const Point& offset, float duration, bool forever) {
    for (const int tag : tags) movingBy(tag, offset, duration, forever);
}

void SpriteManager::rotateListTo(Tags tags, float degrees, float duration, bool forever) {
    for (const int tag : tags) rotateTo(tag, degrees, duration, forever);
}

void SpriteManager::rotateListBy(Tags tags, float degrees, float duration, bool forever) {
    for (const int tag : tags) rotateBy(tag, degrees, duration, forever);
}

void SpriteManager::scaleListTo(Tags tags, float scale, float duration, bool forever) {
    for (const int tag : tags) scaleTo(tag, scale, duration, forever);
}

void SpriteManager::scaleListBy(Tags tags, float factor, float duration, bool forever) {
    for (const int tag : tags) scaleBy(tag, factor, duration, forever);
}

void SpriteManager::movingListTo(std::span<const MovingInfo> list, bool forever) {
    for (const auto& [tag, duration, point] : list) movingTo(tag, point, duration, forever);
}

void SpriteManager::movingListBy(std::span<const MovingInfo> list, bool forever) {
    for (const auto& [tag, duration, offset] : list) movingBy(tag, offset, duration, forever);
}

void SpriteManager::rotateListTo(std::span<const RotateInfo> list, bool forever) {
    for (const auto& [tag, duration, degrees] : list) rotateTo(tag, degrees, duration, forever);
}

void SpriteManager::rotateListBy(std::span<const RotateInfo> list, bool forever) {
    for (const auto& [tag, duration, degrees] : list) rotateBy(tag, degrees, duration, forever);
}

void SpriteManager::scaleListTo(std::span<const ScaleInfo> list, bool forever) {
    for (const auto& [tag, duration, scale] : list) scaleTo(tag, scale, duration, forever);
}

void SpriteManager::scaleListBy(std::span<const ScaleInfo> list, bool forever) {
    for (const auto& [tag, duration, factor] : list) scaleBy(tag, factor, duration, forever);
}
