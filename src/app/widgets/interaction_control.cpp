#include "app/widgets/interaction_control.h"

#include <algorithm>

#include "app/widgets/descendants.h"
#include "engine/ui/menu.h"

using namespace engine;
using Input = SavedInputStates::Input;

namespace {

// Returns all objects that currently contain saved states, oldest first.
std::vector<SavedInputStates*>& holders() {
    static auto& all = *new std::vector<SavedInputStates*>;  // never destroyed: used until the process ends
    return all;
}

void setInputEnabled(Input which, Layer* layer, bool on) {
    if (which == Input::Touch)
        layer->setTouchEnabled(on);
    else
        layer->setKeypadEnabled(on);
}

// Returns all layers among the nodes and their descendants, parents first.
std::vector<Layer*> layersOf(const TouchControl::Children& nodes) {
    std::vector<Layer*> layers;
    for (const Ref<Node>& node : nodes) {
        if (auto* const layer = dynamic_cast<Layer*>(node.get())) layers.push_back(layer);
        appendDescendants(node.get(), layers);
    }
    return layers;
}

void cancelPressedItem(Menu* menu) {
    if (MenuItem* const item = menu->getSelectedItem()) item->unselected();
    menu->setSelectedItem(nullptr);
    menu->setState(MenuState::Waiting);
}

}  // namespace

// ---- Saved switches

void SavedInputStates::save(const Layer* layer) {
    if (states_.empty()) holders().push_back(this);
    states_.emplace(layer->getSerial(),
                    which_ == Input::Touch ? layer->isTouchEnabled() : layer->isKeypadEnabled());
}

void SavedInputStates::restoreState(Layer::Serial serial) {
    const auto saved = states_.extract(serial);
    if (!saved) return;
    const auto hasState = [&](const SavedInputStates* other) {
        return other->which_ == which_ && other->states_.contains(serial);
    };
    const auto newer = std::find_if(std::ranges::find(holders(), this), holders().end(), hasState);
    SavedInputStates* const newerHolder = newer == holders().end() ? nullptr : *newer;
    if (states_.empty()) forget();

    if (newerHolder)
        newerHolder->states_[serial] = saved.mapped();
    else if (Layer* const layer = Layer::withSerial(serial))
        setInputEnabled(which_, layer, saved.mapped());
}

void SavedInputStates::restoreAllStates() {
    while (!states_.empty()) restoreState(states_.begin()->first);
}

void SavedInputStates::forget() {
    states_.clear();
    std::erase(holders(), this);
}

void SavedInputStates::setStateAfterLocks(Input which, Layer* layer, bool on) {
    // The oldest lock contains the state that the layer had before any lock.
    for (SavedInputStates* const holder : holders()) {
        const auto saved = holder->states_.find(layer->getSerial());
        if (holder->which_ != which || saved == holder->states_.end()) continue;
        saved->second = on;
        return;
    }
    setInputEnabled(which, layer, on);
}

void SavedInputStates::removeFromAllLocks(const Layer* layer) {
    for (SavedInputStates* const holder : holders()) holder->states_.erase(layer->getSerial());
    std::erase_if(holders(), [](const SavedInputStates* holder) { return holder->states_.empty(); });
}

// ---- Touches

void TouchControl::storeInteraction(Node* node) {
    saved_.forget();
    _storeInteraction({node});
}

void TouchControl::_setInteractionExclusiveControlIncludeMenus(bool flag, int tag, const Children& children) {
    for (Layer* const layer : layersOf(children)) {
        layer->setTouchEnabled(layer->getTag() == tag ? flag : !flag);
        if (auto* const menu = dynamic_cast<Menu*>(layer)) cancelPressedItem(menu);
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
    for (const Layer* const layer : layersOf(children)) saved_.restoreState(layer->getSerial());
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
    saved_.restoreAllStates();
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
    SavedInputStates::setStateAfterLocks(Input::Touch, layer, enabled);
}

void InteractionLock::setKeypadEnabled(Layer* layer, bool enabled) {
    SavedInputStates::setStateAfterLocks(Input::BackKey, layer, enabled);
}

void InteractionLock::release(Node* node) {
    for (const Layer* const layer : layersOf({node})) SavedInputStates::removeFromAllLocks(layer);
}
