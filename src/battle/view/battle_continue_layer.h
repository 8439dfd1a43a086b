// The defeat, and the offer to go on for gems. It shows one thing at a time: the offer, the give-up window,
// the confirmation, or that the gems are too few.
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
    // `amount`: the player's gems. Null without a context; the listener may be null.
    static BattleContinueLayer* create(int amount, BattleViewContext* context,
                                       BattleContinueLayerEventListener* listener);

    // For gems that are credited while it shows: a new amount leads from wherever back to the offer.
    void setAmount(int amount);
    // The card with a tip, beside the offer, which comes up now and takes no tap that was under way.
    void addAnimTipsLayer();
    // From wherever back to the offer, with a new tip.
    void requestPushBackkey() { callbackGiveupCancel(nullptr); }
    // Over what is shown.
    void createLoseGiveUpConfirm();
    void removeLayer() { removeAllChildren(); }

    void callbackGiveupCancel(engine::Object* sender) override;
    void callbackGiveupDecide(engine::Object* sender) override;

private:
    void createLoseLayer();
    void createLoseRetryConfirm();
    void createLoseNoDiamondConfirm();
    // A window whose No leads back to the offer.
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
