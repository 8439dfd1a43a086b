// One page of the VIP room: the package of one level with its benefits, gifts and price, the button that buys
// it, and the arrows to its neighbours.
#pragma once

#include <functional>

#include "client/base/json.h"
#include "engine/scene/layer.h"

class XVipViewLayer : public engine::Layer {
public:
    // The page number is the level, from 1 on.
    static XVipViewLayer* create(int pageNumber);

    void showContents(JSON::Value package);
    void updateButton(bool canBuy);

    std::function<void(int price)> wanted;
    std::function<void(int pages)> turned;  // 1 or -1

private:
    void showBackGround();
    void addGifts(JSON::Value package);
    void addBenefits(JSON::Value package);

    void canBuy(engine::Object*) { wanted(price_); }
    void toNextDeck(engine::Object*) { turned(1); }
    void toPrevDeck(engine::Object*) { turned(-1); }

    int pageNumber_ = 0, price_ = 0;
    // Its descendants.
    engine::Node *box_ = nullptr, *buyButton_ = nullptr, *inertButton_ = nullptr;
};
