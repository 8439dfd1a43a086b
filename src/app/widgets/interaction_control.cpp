#include "app/widgets/interaction_control.h"

#include <algorithm>

#include "app/widgets/descendants.h"
#include "engine/ui/menu.h"

using namespace engine;
using Switch = SavedSwitches::Switch;

namespace {

// Those that hold something, the oldest first.
std::vector<SavedSwitches*>& holders() {
    static auto& all = *new std::vector<SavedSwitches*>;  // used until the process ends
    return all;
}

void setSwitch(Switch which, Layer* layer, bool on) {
    if (which == Switch::Touch)
        layer->setTouchEnabled(on);
    else
        layer->setKeypadEnabled(on);
}

// Among these nodes and below them, parents first.
std::vector<Layer*> layersOf(const TouchControl::Children& nodes) {
    std::vector<Layer*> layers;
    for (const Ref<Node>& node : nodes) {
        if (auto* const layer = dynamic_cast<Layer*>(node.get())) layers.push_back(layer);
        appendDescendants(node.get(), layers);
    }
    return layers;
}

void dropPress(Menu* menu) {
    if (MenuItem* const item = menu->getSelectedItem()) item->unselected();
    menu->setSelectedItem(nullptr);
    menu->setState(MenuState::Waiting);
}

}  // namespace

// ---- Saved switches

void SavedSwitches::save(const Layer* layer) {
    if (states_.empty()) holders().push_back(this);
    states_.emplace(layer->getSerial(),
                    which_ == Switch::Touch ? layer->isTouchEnabled() : layer->isKeypadEnabled());
}

void SavedSwitches::giveBack(Layer::Serial serial) {
    const auto saved = states_.extract(serial);
    if (!saved) return;
    const auto holdsIt = [&](const SavedSwitches* other) {
        return other->which_ == which_ && other->states_.contains(serial);
    };
    const auto newer = std::find_if(std::ranges::find(holders(), this), holders().end(), holdsIt);
    SavedSwitches* const heir = newer == holders().end() ? nullptr : *newer;
    if (states_.empty()) forget();

    if (heir)
        heir->states_[serial] = saved.mapped();
    else if (Layer* const layer = Layer::withSerial(serial))
        setSwitch(which_, layer, saved.mapped());
}

void SavedSwitches::giveBackAll() {
    while (!states_.empty()) giveBack(states_.begin()->first);
}

void SavedSwitches::forget() {
    states_.clear();
    std::erase(holders(), this);
}

void SavedSwitches::setBeneathLocks(Switch which, Layer* layer, bool on) {
    // The oldest lock has the state from before them all.
    for (SavedSwitches* const holder : holders()) {
        const auto saved = holder->states_.find(layer->getSerial());
        if (holder->which_ != which || saved == holder->states_.end()) continue;
        saved->second = on;
        return;
    }
    setSwitch(which, layer, on);
}

void SavedSwitches::forgetEverywhere(const Layer* layer) {
    for (SavedSwitches* const holder : holders()) holder->states_.erase(layer->getSerial());
    std::erase_if(holders(), [](const SavedSwitches* holder) { return holder->states_.empty(); });
}

// ---- Touches

void TouchControl::storeInteraction(Node* node) {
    saved_.forget();
    _storeInteraction({node});
}

void TouchControl::_setInteractionExclusiveControlIncludeMenus(bool flag, int tag, const Children& children) {
    for (Layer* const layer : layersOf(children)) {
        layer->setTouchEnabled(layer->getTag() == tag ? flag : !flag);
        if (auto* const menu = dynamic_cast<Menu*>(layer)) dropPress(menu);
    }
}

void TouchControl::lockInteraction(Node* node, int exclusiveTag) {
    loadInteraction();
    storeInteraction(node);
    _setInteractionExclusiveControlIncludeMenus(true, exclusiveTag, {node});
}

void TouchControl::_storeInteraction(const Children& children) {
    for (const Layer* const layer : layersOf(children)) saved_.save(layer);
}

void TouchControl::_loadInteraction(const Children& children) {
    for (const Layer* const layer : layersOf(children)) saved_.giveBack(layer->getSerial());
}

// ---- The back key

void BackKeyControl::mDisableHardKeypadEvent(Node* node) {
    if (!node || holds_) return;
    holds_ = true;
    for (Layer* const layer : layersOf({node})) {
        saved_.save(layer);
        layer->setKeypadEnabled(false);
    }
}

void BackKeyControl::mLoadKeypadInteraction() {
    holds_ = false;
    saved_.giveBackAll();
}

// ---- Both

void InteractionLock::lock(Node* node, int exclusiveTag) {
    unlock();
    touches_.lockInteraction(node, exclusiveTag);
    backKeys_.mDisableHardKeypadEvent(node);
}

void InteractionLock::unlock() {
    touches_.loadInteraction();
    backKeys_.mLoadKeypadInteraction();
}

void InteractionLock::setTouchEnabled(Layer* layer, bool enabled) {
    SavedSwitches::setBeneathLocks(Switch::Touch, layer, enabled);
}

void InteractionLock::setKeypadEnabled(Layer* layer, bool enabled) {
    SavedSwitches::setBeneathLocks(Switch::BackKey, layer, enabled);
}

void InteractionLock::release(Node* node) {
    for (const Layer* const layer : layersOf({node})) SavedSwitches::forgetEverywhere(layer);
}
