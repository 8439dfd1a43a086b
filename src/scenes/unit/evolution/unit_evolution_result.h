// The effect of an evolution, over the whole screen: the unit takes in its items and comes back in its new
// form, whose name shows at the animation's cue. A tap ends it at any time.
#pragma once

#include <string>

#include "app/widgets/zqss_player.h"
#include "client/data/unit_records.h"
#include "engine/scene/layer.h"

class UnitEvolutionResult : public engine::Layer, public ZQSSPlayerDelegate {
public:
    class Handler {
    public:
        virtual ~Handler() = default;
        virtual void evolutionCloseCallback() = 0;
    };

    // Of the unit as it was before. The handler is not owned, and is told once. Null without the animation.
    static UnitEvolutionResult* create(const UserCardInfo& unit, Handler* handler);
    using Layer::init;
    bool init(const UserCardInfo& unit);

    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void touchEnded(engine::Touch*, engine::Event*) override;

private:
    void showName();

    Handler* handler_ = nullptr;
    ZQSSPlayer* player_ = nullptr;  // a child
    std::string afterName;
    bool finished = false;
};
