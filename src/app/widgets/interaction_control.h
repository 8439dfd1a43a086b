// Locks that stop the layers below a dialog, a popup or a loading layer from receiving input. InteractionLock
// blocks touches and the back key, TouchControl only touches, and BackKeyControl only the back key. Locks may
// overlap and end in any order. Destroying a lock also ends it.
#pragma once

#include <map>
#include <vector>

#include "engine/scene/layer.h"

// Stores for each layer whether touches or the back key were enabled before a lock.
class SavedInputStates {
public:
    enum class Input { Touch, BackKey };

    explicit SavedInputStates(Input which) : which_(which) {}
    ~SavedInputStates() { restoreAllStates(); }
    SavedInputStates(const SavedInputStates&) = delete;
    SavedInputStates& operator=(const SavedInputStates&) = delete;

    // Stores the layer's current state. Does nothing if a state is already stored for the layer.
    void save(const engine::Layer* layer);
    // Restores the layer's state and removes it from this object. If a newer lock covers the layer, passes
    // the state on to that lock instead of changing the layer.
    void restoreState(engine::Layer::Serial layer);
    void restoreAllStates();
    void forget();

    // Sets the state that the layer will have when all locks on it have ended.
    static void setStateAfterLocks(Input which, engine::Layer* layer, bool on);
    static void removeFromAllLocks(const engine::Layer* layer);

private:
    const Input which_;
    std::map<engine::Layer::Serial, bool> states_;
};

class TouchControl {
public:
    using Children = std::vector<engine::Ref<engine::Node>>;

    // Stores the states of the node and its descendants. Discards all states that were stored before.
    void storeInteraction(engine::Node* node);
    // Enables touches for layers with the tag and disables them for all others, or the reverse if `flag` is
    // false. Also cancels the pressed items of menus.
    static void _setInteractionExclusiveControlIncludeMenus(bool flag, int tag, const Children& children);
    // Stores the states of the node and its descendants, and then disables touches for all of them except
    // layers with the tag.
    void lockInteraction(engine::Node* node, int exclusiveTag);
    // Restores all stored states. Layers that were added later aren't affected.
    void loadInteraction() { saved_.restoreAllStates(); }

    // These functions affect only the given nodes and their descendants.
    void _storeInteraction(const Children& children);
    void _loadInteraction(const Children& children);

private:
    SavedInputStates saved_{SavedInputStates::Input::Touch};
};

class BackKeyControl {
public:
    // Disables the back key for the node and its descendants. Does nothing if `node` is null or if this
    // object already holds a lock.
    void mDisableHardKeypadEvent(engine::Node* node);
    void mLoadKeypadInteraction();

private:
    SavedInputStates saved_{SavedInputStates::Input::BackKey};
    bool holds_ = false;
};

// Locks for use as base classes. Pass the derived class as T, so that its lock is separate from the locks
// that it inherits.
namespace tamselBase {
template <class T>
class QVInteractionControl : public TouchControl {};
}  // namespace tamselBase

template <class T>
class KeypadInteractionControl : public BackKeyControl {};

class InteractionLock {
public:
    // Locks the node and its descendants. Only layers with the tag still receive touches. Call this before
    // adding the dialog or popup. Releases the previous lock of this object first.
    void lock(engine::Node* node, int exclusiveTag);
    void unlock();

    // Use these functions for a layer that may be locked, for example by a dialog above it. The setting takes
    // effect when the last lock on the layer ends, or immediately if there is none.
    static void setTouchEnabled(engine::Layer* layer, bool enabled);
    static void setKeypadEnabled(engine::Layer* layer, bool enabled);
    // Removes the node and its descendants from all locks. Call this when moving a node to another screen.
    // Otherwise the locks of the old screen would still change it.
    static void release(engine::Node* node);

private:
    TouchControl touches_;
    BackKeyControl backKeys_;
};
