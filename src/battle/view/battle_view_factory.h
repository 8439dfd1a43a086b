// The small pieces that several views of the battle share. Each belongs to the frame until it gets a parent,
// and is null when its picture or animation is missing.
#pragma once

#include "engine/nodes/nine_part_sprite.h"

class BattleUnitData;
class ZQLabelTTF;
class ZQSSPlayer;

class BattleViewFactory {
public:
    BattleViewFactory() = delete;

    static ZQLabelTTF* createName(const BattleUnitData* unit, int fontSize);
    // `withOwner`: in a room it stands on a plate with its player's name.
    static engine::Sprite* createFace(const BattleUnitData* unit, bool withOwner);

    // ---- Aiming
    static engine::Sprite* createDialBase();
    // Hidden, and of no length.
    static engine::Sprite* createDialBow();
    static engine::NinePartSprite* createSquareAreaView(bool smash, float width, float height);

    // A window that hangs down from y.
    static engine::Node* createDialog(int height, int y, engine::Point position);
    // Just outside the right edge.
    static engine::Sprite* createGiveUpView();

    // Hides the node for that many seconds. False, and nothing happens, without a node or a delay.
    static bool delayedShowNode(engine::Node* node, float delay);

    // ---- Bad statuses. They play once.
    static ZQSSPlayer* createParalyzeEffect();
    static ZQSSPlayer* createConfusionEffect();
    static ZQSSPlayer* createDarknessEffect();
};
