// The title: the player's way in.
#pragma once

#include "app/scene/zq_base_scene.h"

class TitleScene : public ZQBaseScene<TitleScene> {
public:
    // Raised for a player who has just logged in: the title moves on by itself.
    static inline bool sSkipFlag3 = false;

    void initScene() override;
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void touchEnded(engine::Touch*, engine::Event*) override { nextScene(); }

private:
    void nextScene();
};
