// Shows the pages of a won battle's result one after another, and then lets the scene leave the battle.
#pragma once

#include "engine/scene/layer.h"

class BattleScreen;

class BattleResultLayer : public engine::Layer {
public:
    enum class PlayMode { Single, Host, Guest };

    // Null without result data.
    static BattleResultLayer* create(BattleScreen* scene);

    PlayMode mPlayMode = PlayMode::Single;
};
