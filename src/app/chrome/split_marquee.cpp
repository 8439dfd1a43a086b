#include "app/chrome/split_marquee.h"

#include "app/widgets/screen.h"
#include "app/widgets/text_pieces.h"
#include "engine/draw/clip_guard.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace {

constexpr float kRestingX = 4, kOvershoot = 10, kPointsPerSecond = 44;

}  // namespace

SplitMarquee* SplitMarquee::create(const std::string& text, float width, bool clip) {
    return createWith<SplitMarquee>([&](SplitMarquee& marquee) {
        marquee.clips_ = clip;
        if (!marquee.setup(text)) return false;
        marquee.startScroll(width);
        return true;
    });
}

bool SplitMarquee::setup(const std::string& text) {
    const auto pieces = cutIntoPieces(text, kFontSize);
    if (!pieces) return false;
    container_ = screen::add(this, Node::create(), {.tag = kContainerTag});
    Size size;
    for (const std::string& words : *pieces) {
        const Node* const piece = screen::addLabel(
            container_, words, {.size = kFontSize, .color = kColor, .align = TextAlignment::Left},
            {.at = {size.width, 0}, .anchor = screen::kBottomLeft, .hidden = true});
        size.width += piece->getContentSize().width;
        if (size.height == 0) size.height = piece->getContentSize().height;
    }
    container_->setContentSize(size);
    return true;
}

void SplitMarquee::startScroll(float width) {
    width_ = width;
    const float wayOut = container_->getContentSize().width + kOvershoot;
    container_->runAction(RepeatForever::create(Sequence::create({
        Place::create({width, 0}),
        screen::call([this] { updateView(); }),
        Delay::create(0.5f),
        MoveBy::create(0.75f, {kRestingX - width, 0}),
        Delay::create(2),
        MoveBy::create(wayOut / kPointsPerSecond, {-wayOut, 0}),
        Hide::create(),
        Delay::create(0.1f),
    })));
}

void SplitMarquee::updateView() {
    container_->setVisible(true);
    for (const Ref<Node>& piece : container_->getChildren()) piece->setVisible(true);
}

// Clips to the full line height, so that Thai marks above and below the letters aren't cut off.
void SplitMarquee::visit() {
    if (!clips_ || width_ == 0) return Node::visit();
    const Rect strip(0, -1, width_, container_->getContentSize().height + 1);
    const ClipGuard clip(getNodeToWorldTransform().apply(strip));
    Node::visit();
}
