// Buttons that exclude each other: when one of them fires, all are dead for 1.2 s. A screen holds the
// controller by value and enters its buttons; controller and buttons may die in any order.
#pragma once

#include <vector>

#include "app/widgets/buttons.h"

class MenuItemExclusiveController {
public:
    class ExclusiveNode;
    class Dummy;

    MenuItemExclusiveController() = default;
    ~MenuItemExclusiveController();
    MenuItemExclusiveController(const MenuItemExclusiveController&) = delete;
    MenuItemExclusiveController& operator=(const MenuItemExclusiveController&) = delete;

    // Ignores null and what is no IExclusiveMenuItem.
    void entry(engine::MenuItem* item);
    void entry(const std::vector<engine::MenuItem*>& items);
    // The item fires on its own again.
    void exit(engine::MenuItem* item);
    void exit(const std::vector<engine::MenuItem*>& items);
    // The items entered so far block nothing any more; they are still blocked by those entered later.
    void clear();

    // Whether a tap may pass now.
    bool isThrough() const;

    // Appends every T below the node, each after its own children.
    template <class T>
    static void collect(const engine::Node* node, std::vector<T*>& items) {
        for (const engine::Ref<engine::Node>& child : node->getChildren()) {
            collect(child.get(), items);
            if (T* const item = dynamic_cast<T*>(child.get())) items.push_back(item);
        }
    }

private:
    ExclusiveNode* relayOf(const engine::MenuItem* item) const;
    void remove(ExclusiveNode* relay);

    std::vector<ExclusiveNode*> relays_;  // all that point here; each signs off when it dies
};

// A child of an entered item that stands between the item and its handler.
class MenuItemExclusiveController::ExclusiveNode : public engine::Node {
public:
    static constexpr float RELEASE_TIME = 1.2f;
    ~ExclusiveNode() override;

    // The handler gets its own target as sender.
    void call(engine::Object* sender);
    // Locks as a tap does, and unlocks.
    void hold();
    void leave();

    void update(float seconds) override;
    void exit() override;

private:
    friend class MenuItemExclusiveController;
    MenuItemExclusiveController* controller_ = nullptr;
    engine::MenuItem::Handler handler_;
    bool listed_ = true, locked_ = false;
    float elapsed_ = 0;
};

// Never shown: a screen activates it from a list or a touch, so that this shares the lock of the buttons.
class MenuItemExclusiveController::Dummy : public engine::MenuItem, public IExclusiveMenuItem {
public:
    static Dummy* create(Handler handler);
    Handler getFnSelector() override { return getHandler(); }
};
