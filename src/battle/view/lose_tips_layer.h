// Advice for a player who has lost: the guide's card beside the offer to continue, and the popup that ends a
// lost battle.
#pragma once

#include "app/loading/tips_layer.h"

class ContinueTipsLayer : public engine::Layer, public ZQSSPlayerDelegate {
public:
    static ContinueTipsLayer* create();
    void initView();
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;

private:
    void loadTipsData();
    std::string getTipsText() const;

    std::vector<std::string> tips_;
};

class LoseTipsLayerEventListener {
public:
    virtual ~LoseTipsLayerEventListener() = default;
    virtual void onTipsClose() = 0;
};

class LoseTipsLayer : public TipsLayer {
public:
    static LoseTipsLayer* create();
    void setEventListener(LoseTipsLayerEventListener* listener) { listener_ = listener; }
    // The frame and its button.
    void initView();
    // Puts the next tip in, and springs open.
    void showTips();

private:
    void callbackBunttonOK(engine::Object* sender);

    LoseTipsLayerEventListener* listener_ = nullptr;
};
