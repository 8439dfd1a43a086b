#include "app/widgets/exclusive_taps.h"

#include <algorithm>

using namespace engine;
using ExclusiveNode = MenuItemExclusiveController::ExclusiveNode;

MenuItemExclusiveController::~MenuItemExclusiveController() {
    for (ExclusiveNode* const relay : relays_) relay->controller_ = nullptr;
}

void MenuItemExclusiveController::entry(MenuItem* item) {
    auto* const exclusive = dynamic_cast<IExclusiveMenuItem*>(item);
    if (!exclusive) return;
    // Remove the item's old relay first. Otherwise the new relay would call the old one, which would ignore
    // the tap because the buttons are already disabled.
    if (ExclusiveNode* const present = relayOf(item)) {
        const bool routed = item->getHandler().getTarget() == present;
        if (routed && present->listed_) return;
        if (routed) item->setHandler(present->handler_);
        remove(present);
    }
    ExclusiveNode* const relay = createWith<ExclusiveNode>([](Node& node) { return node.init(); });
    relay->controller_ = this;
    relay->handler_ = exclusive->getFnSelector();
    relays_.push_back(relay);
    item->addChild(relay);
    item->setTarget(relay, &ExclusiveNode::call);
}

void MenuItemExclusiveController::entry(const std::vector<MenuItem*>& items) {
    for (MenuItem* const item : items) entry(item);
}

void MenuItemExclusiveController::exit(MenuItem* item) {
    ExclusiveNode* const relay = relayOf(item);
    if (!relay || !relay->listed_) return;
    item->setHandler(relay->handler_);
    remove(relay);
}

void MenuItemExclusiveController::exit(const std::vector<MenuItem*>& items) {
    for (MenuItem* const item : items) exit(item);
}

void MenuItemExclusiveController::clear() {
    for (ExclusiveNode* const relay : relays_) relay->listed_ = false;
}

bool MenuItemExclusiveController::isThrough() const {
    return std::ranges::none_of(relays_,
                                [](const ExclusiveNode* relay) { return relay->listed_ && relay->locked_; });
}

ExclusiveNode* MenuItemExclusiveController::relayOf(const MenuItem* item) const {
    const auto found =
        std::ranges::find_if(relays_, [&](const Node* relay) { return relay->getParent() == item; });
    return item && found != relays_.end() ? *found : nullptr;
}

void MenuItemExclusiveController::remove(ExclusiveNode* relay) {
    std::erase(relays_, relay);
    relay->controller_ = nullptr;
    relay->removeFromParent();
}

// ---- The relay

ExclusiveNode::~ExclusiveNode() {
    if (controller_) std::erase(controller_->relays_, this);
}

void ExclusiveNode::call(Object*) {
    if (!controller_ || !controller_->isThrough() || !handler_) return;
    hold();
    handler_(handler_.getTarget());
}

void ExclusiveNode::hold() {
    locked_ = true;
    elapsed_ = 0;
    scheduleUpdate();
}

void ExclusiveNode::leave() {
    locked_ = false;
    unscheduleUpdate();
}

void ExclusiveNode::update(float seconds) {
    elapsed_ += seconds;
    if (elapsed_ >= RELEASE_TIME) leave();
}

// The relay's timer stops when the relay leaves the stage, so enable the other buttons now.
void ExclusiveNode::exit() {
    Node::exit();
    leave();
}

MenuItemExclusiveController::Dummy* MenuItemExclusiveController::Dummy::create(Handler handler) {
    return createWith<Dummy>([&](Dummy& item) { return item.initWithHandler(handler); });
}
