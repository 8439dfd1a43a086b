// All about one unit, over the whole window.
#pragma once

#include <functional>

#include "client/data/unit_records.h"
#include "engine/scene/layer.h"

class UnitDetailLayer : public engine::Layer {
public:
    // Without buttons.
    static UnitDetailLayer* create(const UserCardInfo& unit);
    void setCloseCallback(std::function<void()> callback) { close_ = std::move(callback); }
    // From now on any tap calls the close callback.
    void popup();

    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void touchEnded(engine::Touch*, engine::Event*) override;

private:
    std::function<void()> close_;
};
