#include "app/guide/spotlight_layer.h"

#include "app/guide/single_draw_node.h"
#include "app/widgets/screen.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;
using namespace ZQTutorialUIComponentDef;

namespace {

constexpr int kMaskZ = 100, kHoleZ = 1000;  // z-orders in the clip layer
constexpr int kClipZ = 1, kFrameZ = 10;     // z-orders in the spotlight layer
constexpr unsigned char kHalf = 128;
constexpr BlendFunction kDoubling{GL_DST_COLOR, GL_ONE};
constexpr int kCircleSegments = 90;

// Sets the node's initial scale and returns the action that animates it to the final scale. Both factors are
// relative to the node's current scale, so that an oval ring keeps its shape.
ScaleTo* beginScaling(Node* node, float duration, float startFactor, float endFactor) {
    const float x = node->getScaleX(), y = node->getScaleY();
    node->setScale(x * startFactor, y * startFactor);
    return ScaleTo::create(duration, x * endFactor, y * endFactor);
}

SingleDrawNode* roundHole(const Point& centre, float radius, float scaleX, float scaleY) {
    SingleDrawNode* const hole = SingleDrawNode::create();
    hole->setCircle({}, radius, kCircleSegments, scaleX, scaleY);
    hole->setPosition(centre);
    return hole;
}

SingleDrawNode* bar(float left, float bottom, float right, float top, const ColorF& color) {
    SingleDrawNode* const node = SingleDrawNode::create();
    node->setVertices({{left, bottom}, {left, top}, {right, top}, {right, bottom}}, color);
    return node;
}

int addSpotlight(SpotlightLayer* layer, Node* hole, Node* frame, bool animate) {
    return layer->addClipNode(hole, frame, animate ? DURATION_SPOTLIGHT_ANIME : 0, SCALE_SPOTLIGHT_START,
                              SCALE_SPOTLIGHT_END);
}

}  // namespace

// ---- Mask and holes

ClipLayer* ClipLayer::create() {
    return createWith<ClipLayer>([](ClipLayer& layer) { return layer.init(); });
}

void ClipLayer::addMaskLayer(ColorLayer* mask) {
    mask->setColor(kBlack);
    mask->setOpacity(kHalf);
    addChild(mask, kMaskZ);
}

void ClipLayer::addClipNode(Node* hole) {
    if (auto* const blended = dynamic_cast<Blended*>(hole)) blended->setBlendFunction(kDoubling);
    addChild(hole, kHoleZ);
}

// ---- Spotlights by their ids

SpotlightLayer* SpotlightLayer::create() {
    return createWith<SpotlightLayer>([](SpotlightLayer& layer) {
        if (!layer.init()) return false;
        layer.initializeNode();
        return true;
    });
}

void SpotlightLayer::initializeNode() {
    clip_ = screen::add(this, ClipLayer::create(), {.z = kClipZ});
    clip_->addMaskLayer(ColorLayer::create());
}

int SpotlightLayer::addClipNode(Node* hole, Node* frame, float duration, float startFactor, float endFactor) {
    if (hole) clip_->addClipNode(hole);
    if (frame) addChild(frame, kFrameZ);
    for (Node* const node : {hole, frame})
        if (node && duration > 0) node->runAction(beginScaling(node, duration, startFactor, endFactor));
    pairs_[nextId_] = {Ref<Node>(hole), Ref<Node>(frame)};
    return nextId_++;
}

const SpotlightLayer::ClipNodePair* SpotlightLayer::findClipNode(int id) const {
    const auto found = pairs_.find(id);
    return found == pairs_.end() ? nullptr : &found->second;
}

void SpotlightLayer::focusClipNode(const ClipNodePair& pair, float duration, const Point& point,
                                   float startFactor, float endFactor) {
    for (Node* const node : {pair.hole.get(), pair.frame.get()})
        if (node && duration > 0)
            node->runAction(Together::create(
                {MoveTo::create(duration, point), beginScaling(node, duration, startFactor, endFactor)}));
}

void SpotlightLayer::removeClipNode(int id) {
    const auto entry = pairs_.extract(id);
    if (!entry) return;
    for (Node* const node : {entry.mapped().hole.get(), entry.mapped().frame.get()})
        if (node) node->removeFromParent();
}

// ---- Shapes

int ZQTutorialUIComponentUtility::showSpotlight(SpotlightLayer* layer, const Point& centre, float radius,
                                                float scaleX, float scaleY, bool animate) {
    return addSpotlight(layer, roundHole(centre, radius, scaleX, scaleY), nullptr, animate);
}

int ZQTutorialUIComponentUtility::showSpotlightWithFrame(SpotlightLayer* layer, const Point& centre,
                                                         float radius, float scaleX, float scaleY,
                                                         bool animate, const std::string& frameFile) {
    return showSpotlightWithFrame(layer, centre, radius, scaleX, scaleY, animate, frameFile, radius);
}

int ZQTutorialUIComponentUtility::showSpotlightWithFrame(SpotlightLayer* layer, const Point& centre,
                                                         float radius, float scaleX, float scaleY,
                                                         bool animate, const std::string& frameFile,
                                                         float frameRadius) {
    Sprite* const ring = Sprite::create(frameFile);
    if (ring) {
        ring->setPosition(centre);
        ring->setScale(radius / frameRadius * scaleX, radius / frameRadius * scaleY);
    }
    return addSpotlight(layer, roundHole(centre, radius, scaleX, scaleY), ring, animate);
}

int ZQTutorialUIComponentUtility::showSpotlightWithFrame(SpotlightLayer* layer, const Rect& rect,
                                                         bool animate, const ColorF& color) {
    constexpr float kBar = LENGTH_SPOTLGIHT_FRAME;
    const float right = rect.size.width / 2, top = rect.size.height / 2, left = -right, bottom = -top;
    Node* const hole = bar(left, bottom, right, top, {});
    hole->setPosition(rect.origin);

    // The left and bottom bars lie inside the hole, the top and right bars outside.
    Node* const frame = Node::create();
    frame->setPosition(rect.origin);
    frame->addChild(bar(left, bottom, left + kBar, top + kBar, color));
    frame->addChild(bar(left + kBar, top, right + kBar, top + kBar, color));
    frame->addChild(bar(right, bottom, right + kBar, top, color));
    frame->addChild(bar(left + kBar, bottom, right, bottom + kBar, color));
    return addSpotlight(layer, hole, frame, animate);
}
