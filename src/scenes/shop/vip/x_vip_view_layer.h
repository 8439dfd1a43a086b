// A page of the VIP room. It shows the package of one VIP level, a buy button, and arrows to the other pages.
#pragma once

#include <functional>

#include "client/base/json.h"
#include "engine/scene/layer.h"

class XVipViewLayer : public engine::Layer {
public:
    // `pageNumber` is the VIP level, starting at 1.
    static XVipViewLayer* create(int pageNumber);

    void showContents(JSON::Value package);
    void updateButton(bool canBuy);

    std::function<void(int price)> wanted;
    std::function<void(int pages)> turned;  // 1 for the next page, -1 for the previous one

private:
    void showBackGround();
    void addGifts(JSON::Value package);
    void addBenefits(JSON::Value package);

    void canBuy(engine::Object*) { wanted(price_); }
    void toNextDeck(engine::Object*) { turned(1); }
    void toPrevDeck(engine::Object*) { turned(-1); }

    int pageNumber_ = 0, price_ = 0;
    // Owned by the scene graph.
    engine::Node *box_ = nullptr, *buyButton_ = nullptr, *inertButton_ = nullptr;
};
