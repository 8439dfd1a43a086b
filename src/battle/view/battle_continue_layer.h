// The layer that appears after a defeat and offers to continue for gems. It shows one thing at a time: the
// offer, the give-up window, the confirmation, or the message that there aren't enough gems.
#pragma once

#include "battle/view/battle_give_up_window.h"
#include "engine/ui/menu.h"

class BattleContinueLayerEventListener {
public:
    virtual ~BattleContinueLayerEventListener() = default;
    virtual void onGiveup() = 0;
    virtual void onRetry() = 0;
    virtual void onGotoShop() = 0;
};

class BattleContinueLayer : public engine::Layer, public BattleGiveUpWindowListener {
public:
    // `amount` is the player's number of gems. Returns null if the context is null; the listener may be null.
    static BattleContinueLayer* create(int amount, BattleViewContext* context,
                                       BattleContinueLayerEventListener* listener);

    // Call this when gems are credited while the layer is visible. If the amount has changed, the layer
    // returns to the offer.
    void setAmount(int amount);
    // Adds the card with a tip next to the offer. Call this when the offer becomes visible, because it also
    // cancels taps that have already begun.
    void addAnimTipsLayer();
    // Returns to the offer and shows a new tip.
    void requestPushBackkey() { callbackGiveupCancel(nullptr); }
    // Opens the give-up window in front of the current content.
    void createLoseGiveUpConfirm();
    void removeLayer() { removeAllChildren(); }

    void callbackGiveupCancel(engine::Object* sender) override;
    void callbackGiveupDecide(engine::Object* sender) override;

private:
    void createLoseLayer();
    void createLoseRetryConfirm();
    void createLoseNoDiamondConfirm();
    // Opens a window with a Yes and a No button. The No button returns to the offer.
    void openYesNoWindow(engine::Node* content, engine::MenuItem::Handler yes);

    void callbackGiveupConfirm(engine::Object* sender);
    void callbackRetryConfirm(engine::Object* sender);
    void callbackBack(engine::Object* sender) { callbackGiveupCancel(sender); }
    void callbackRetry(engine::Object* sender);
    void callbackGotoShop(engine::Object* sender);

    BattleViewContext* context_ = nullptr;
    BattleContinueLayerEventListener* listener_ = nullptr;
    int amount_ = 0;
};
