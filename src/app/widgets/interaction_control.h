// While a dialog, a popup or a waiting layer shows, nothing under it takes touches or the back key; when it
// goes, all is as it was. InteractionLock does both; the two controls are its halves, which screens also
// mix in. Locks may overlap and be given back in any order; one that dies gives back what it still holds.
#pragma once

#include <map>
#include <vector>

#include "engine/scene/layer.h"

// One switch of many layers, as it stood before a lock.
class SavedInputStates {
public:
    enum class Input { Touch, BackKey };

    explicit SavedInputStates(Input which) : which_(which) {}
    ~SavedInputStates() { restoreAllStates(); }
    SavedInputStates(const SavedInputStates&) = delete;
    SavedInputStates& operator=(const SavedInputStates&) = delete;

    // The first state saved of a layer stands.
    void save(const engine::Layer* layer);
    // Once: to the next newer lock that holds the layer, else to the layer, wherever it hangs by now.
    void restoreState(engine::Layer::Serial layer);
    void restoreAllStates();
    void forget();

    // Sets what the layer has when no lock holds it any more.
    static void setStateAfterLocks(Input which, engine::Layer* layer, bool on);
    static void removeFromAllLocks(const engine::Layer* layer);

private:
    const Input which_;
    std::map<engine::Layer::Serial, bool> states_;
};

class TouchControl {
public:
    using Children = std::vector<engine::Ref<engine::Node>>;

    // Of the node and all below it, in place of what was saved before.
    void storeInteraction(engine::Node* node);
    // Layers with the tag get `flag`, all others its opposite; menus let their pressed item go.
    static void _setInteractionExclusiveControlIncludeMenus(bool flag, int tag, const Children& children);
    // Both for the node and all below it: only layers with the tag take touches.
    void lockInteraction(engine::Node* node, int exclusiveTag);
    // All that was saved. Layers that came later keep their own state.
    void loadInteraction() { saved_.restoreAllStates(); }

    // The same for these nodes and all below them only.
    void _storeInteraction(const Children& children);
    void _loadInteraction(const Children& children);

private:
    SavedInputStates saved_{SavedInputStates::Input::Touch};
};

class BackKeyControl {
public:
    // Of the node and all below it. Does nothing for null, or while it holds a lock already.
    void mDisableHardKeypadEvent(engine::Node* node);
    void mLoadKeypadInteraction();

private:
    SavedInputStates saved_{SavedInputStates::Input::BackKey};
    bool holds_ = false;
};

// As bases: T keeps apart those of a class and those of its own bases.
namespace tamselBase {
template <class T>
class QVInteractionControl : public TouchControl {};
}  // namespace tamselBase

template <class T>
class KeypadInteractionControl : public BackKeyControl {};

class InteractionLock {
public:
    // Before what shows above is added. Only layers with the tag go on taking touches, and none the back
    // key. What this lock held before is given back first.
    void lock(engine::Node* node, int exclusiveTag);
    void unlock();

    // For a layer that others may have locked meanwhile, such as a dialog whose opening ends under the next
    // one: the switch counts from when they are gone, and at once if there are none.
    static void setTouchEnabled(engine::Layer* layer, bool enabled);
    static void setKeypadEnabled(engine::Layer* layer, bool enabled);
    // For what moves to another screen: no lock of the old one will touch it, or anything below it, again.
    static void release(engine::Node* node);

private:
    TouchControl touches_;
    BackKeyControl backKeys_;
};
