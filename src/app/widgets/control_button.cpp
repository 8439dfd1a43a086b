#include "app/widgets/control_button.h"

#include "app/widgets/screen.h"
#include "engine/scene/interval_actions.h"
#include "engine/text/picture_labels.h"

using namespace engine;

namespace {

constexpr float kTitleSize = 12, kTitleSizeOnPicture = 30;
constexpr int kBackgroundZ = 0, kLabelZ = 1;
constexpr int kZoomTag = static_cast<int>(0xCCCB0001);
constexpr float kZoomSeconds = 0.05f, kZoomedScale = 1.1f;

// Returns the entry for the state, or for the normal state if there is none. Returns null if both are
// missing.
template <class T>
const T* entryFor(const std::map<ControlState, T>& table, ControlState state) {
    auto found = table.find(state);
    if (found == table.end()) found = table.find(kControlStateNormal);
    return found == table.end() ? nullptr : &found->second;
}

}  // namespace

ZQControlButton* ZQControlButton::create() {
    return createWith<ZQControlButton>([](ZQControlButton& button) { return button.init(); });
}

ZQControlButton* ZQControlButton::create(Node* label, NinePartSprite* background) {
    return createWith<ZQControlButton>(
        [&](ZQControlButton& button) { return button.initWithLabelAndBackgroundSprite(label, background); });
}

ZQControlButton* ZQControlButton::create(const std::string& title, const std::string& font, float size) {
    return createWith<ZQControlButton>([&](ZQControlButton& button) {
        return button.initWithTitleAndFontNameAndFontSize(title, font, size);
    });
}

ZQControlButton* ZQControlButton::create(NinePartSprite* background) {
    return createWith<ZQControlButton>(
        [&](ZQControlButton& button) { return button.initWithBackgroundSprite(background); });
}

bool ZQControlButton::init() {
    return initWithTitleAndFontNameAndFontSize("", kGameFont, kTitleSize);
}

bool ZQControlButton::initWithLabelAndBackgroundSprite(Node* label, NinePartSprite* background) {
    auto* const text = dynamic_cast<HasText*>(label);
    auto* const tint = dynamic_cast<Tinted*>(label);
    if (!text || !tint || !background || !ZQControl::init()) return false;
    setTouchEnabled(true);
    setIgnoreAnchorPointForPosition(false);
    setOpacityModifyRGB(true);
    titles_[kControlStateNormal] = text->getString();
    titleColors_[kControlStateNormal] = tint->getColor();
    setTitleLabelForState(label, kControlStateNormal);
    setBackgroundSpriteForState(background, kControlStateNormal);
    return true;
}

bool ZQControlButton::initWithTitleAndFontNameAndFontSize(const std::string& title, const std::string& font,
                                                          float size) {
    return initWithLabelAndBackgroundSprite(ZQLabelTTF::create(title, font, size), NinePartSprite::create());
}

bool ZQControlButton::initWithBackgroundSprite(NinePartSprite* background) {
    return initWithLabelAndBackgroundSprite(ZQLabelTTF::create("", kGameFont, kTitleSizeOnPicture),
                                            background);
}

// ---- Size

void ZQControlButton::setPreferredSize(const Size& size) {
    preferredSize_ = size;
    adjustsBackground_ = size == Size{};
    if (!adjustsBackground_)
        for (auto& [state, background] : backgrounds_) background.preferredSize = size;
    needsLayout();
}

void ZQControlButton::setAdjustBackgroundImage(bool adjust) {
    adjustsBackground_ = adjust;
    needsLayout();
}

void ZQControlButton::setMargins(int horizontal, int vertical) {
    horizontalMargin_ = horizontal;
    verticalMargin_ = vertical;
    needsLayout();
}

void ZQControlButton::setLabelAnchorPoint(const Point& anchor) {
    labelAnchor_ = anchor;
    if (Node* const label = getTitleLabel()) label->setAnchorPoint(anchor);
}

// ---- By state

std::string ZQControlButton::getTitleForState(State state) const {
    const std::string* const title = entryFor(titles_, state);
    return title ? *title : "";
}

void ZQControlButton::setTitleForState(const std::optional<std::string>& title, State state) {
    if (title)
        titles_[state] = *title;
    else
        titles_.erase(state);
    needsLayout();
}

Color ZQControlButton::getTitleColorForState(State state) const {
    const Color* const color = entryFor(titleColors_, state);
    return color ? *color : kWhite;
}

void ZQControlButton::setTitleColorForState(const Color& color, State state) {
    titleColors_[state] = color;
    needsLayout();
}

Node* ZQControlButton::getTitleLabelForState(State state) const {
    const Ref<Node>* const label = entryFor(labels_, state);
    return label ? label->get() : nullptr;
}

void ZQControlButton::setTitleLabelForState(Node* label, State state) {
    if (label) exchangePart(std::exchange(labels_[state], label).get(), label, kLabelZ);
}

std::string ZQControlButton::getTitleTTFForState(State state) const {
    const auto* const label = dynamic_cast<ZQLabelTTF*>(getTitleLabelForState(state));
    return label ? label->getFontName() : "";
}

void ZQControlButton::setTitleTTFForState(const std::string& font, State state) {
    setTitleLabelForState(ZQLabelTTF::create(getTitleForState(state), font, kTitleSize), state);
}

float ZQControlButton::getTitleTTFSizeForState(State state) const {
    const auto* const label = dynamic_cast<ZQLabelTTF*>(getTitleLabelForState(state));
    return label ? label->getFontSize() : 0;
}

void ZQControlButton::setTitleTTFSizeForState(float size, State state) {
    if (auto* const label = dynamic_cast<ZQLabelTTF*>(getTitleLabelForState(state))) label->setFontSize(size);
    needsLayout();
}

std::string ZQControlButton::getTitleBMFontForState(State state) const {
    const auto* const label = dynamic_cast<BitmapLabel*>(getTitleLabelForState(state));
    return label ? label->getFontFile() : "";
}

void ZQControlButton::setTitleBMFontForState(const std::string& fontFile, State state) {
    setTitleLabelForState(BitmapLabel::create(getTitleForState(state), fontFile), state);
}

NinePartSprite* ZQControlButton::getBackgroundSpriteForState(State state) const {
    const Background* const background = entryFor(backgrounds_, state);
    return background ? background->sprite.get() : nullptr;
}

void ZQControlButton::setBackgroundSpriteForState(NinePartSprite* sprite, State state) {
    if (!sprite) return;
    const Background fresh{sprite, preferredSize_ == Size{} ? sprite->getPreferredSize() : preferredSize_};
    exchangePart(std::exchange(backgrounds_[state], fresh).sprite.get(), sprite, kBackgroundZ);
}

void ZQControlButton::setBackgroundSpriteFrameForState(SpriteFrame* frame, State state) {
    setBackgroundSpriteForState(NinePartSprite::create(frame), state);
}

void ZQControlButton::exchangePart(Node* old, Node* fresh, int z) {
    if (old) removeChild(old);
    if (fresh->getParent() != this) screen::add(this, fresh, {.anchor = screen::kMiddle, .z = z});
    needsLayout();
}

// ---- What is shown now

void ZQControlButton::setHighlighted(bool highlighted) {
    stopActionByTag(kZoomTag);
    ZQControl::setHighlighted(highlighted);
    if (!zooms_) return;
    const bool zoomed = highlighted && isEnabled() && !isSelected();
    runAction(ScaleTo::create(kZoomSeconds, zoomed ? kZoomedScale : 1))->setTag(kZoomTag);
}

void ZQControlButton::needsLayout() {
    Node* const label = getTitleLabel();
    const Background* const background = entryFor(backgrounds_, getState());
    if (!label || !background) return;  // not built yet
    for (const auto& [state, other] : labels_) other->setVisible(other == label);
    for (const auto& [state, other] : backgrounds_)
        other.sprite->setVisible(other.sprite == background->sprite);

    label->setAnchorPoint(labelAnchor_);
    const std::string* const title = entryFor(titles_, getState());
    if (auto* const text = dynamic_cast<HasText*>(label); text && title) text->setString(title->c_str());
    if (auto* const tint = dynamic_cast<Tinted*>(label)) tint->setColor(getCurrentTitleColor());

    const Size titleSize = label->getBoundingBox().size, preferred = background->preferredSize;
    if (adjustsBackground_)
        background->sprite->setContentSize({titleSize.width + static_cast<float>(2 * horizontalMargin_),
                                            titleSize.height + static_cast<float>(2 * verticalMargin_)});
    else
        background->sprite->setContentSize({preferred.width > 0 ? preferred.width : titleSize.width,
                                            preferred.height > 0 ? preferred.height : titleSize.height});

    const auto placeBoth = [&](const Point& at) {
        label->setPosition(at);
        background->sprite->setPosition(at);
    };
    placeBoth({});
    setContentSize(label->getBoundingBox().unionWith(background->sprite->getBoundingBox()).size);
    placeBoth({getContentSize().width / 2, getContentSize().height / 2});
}

// ---- Touches

bool ZQControlButton::touchBegan(Touch* touch, Event*) {
    if (!isTouchInside(touch) || !isEnabled() || !isVisible()) return false;
    pushed_ = true;
    showPressed(true);
    sendActionsForControlEvents(kControlTouchDown);
    return true;
}

void ZQControlButton::touchMoved(Touch* touch, Event*) {
    if (!isEnabled() || !pushed_ || isSelected()) {
        if (isHighlighted()) setHighlighted(false);
        return;
    }
    const bool inside = isTouchInside(touch);
    if (inside == isHighlighted())
        return sendActionsForControlEvents(inside ? kControlDragInside : kControlDragOutside);
    showPressed(inside);
    sendActionsForControlEvents(inside ? kControlDragEnter : kControlDragExit);
}

void ZQControlButton::touchEnded(Touch* touch, Event*) {
    releaseButton();
    sendActionsForControlEvents(isTouchInside(touch) ? kControlTouchUpInside : kControlTouchUpOutside);
}

void ZQControlButton::touchCancelled(Touch*, Event*) {
    releaseButton();
    sendActionsForControlEvents(kControlTouchCancel);
}

// Also releases a pressed button when its touches are disabled. It is no longer notified when the finger is
// lifted, so it would stay enlarged.
void ZQControlButton::setTouchEnabled(bool enabled) {
    ZQControl::setTouchEnabled(enabled);
    if (!enabled && pushed_) releaseButton();
}

void ZQControlButton::exit() {
    if (pushed_) releaseButton();
    ZQControl::exit();
}

void ZQControlButton::showPressed(bool pressed) {
    if (isEnabled()) setState(pressed ? kControlStateHighlighted : kControlStateNormal);
    setHighlighted(pressed);
}

void ZQControlButton::releaseButton() {
    pushed_ = false;
    showPressed(false);
}
