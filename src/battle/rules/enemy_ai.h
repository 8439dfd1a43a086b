// What an enemy needs to choose its target: the candidates, whether something stands in the way, and their
// order.
#pragma once

#include <vector>

#include "battle/rules/battle_types.h"

struct b2Vec2;

// One move that an enemy could make.
struct EnemyAi_ActionData {
    engine::Point mGetMovePos() const { return mMovePosition * Battle::kPixelsPerUnit; }

    engine::Point mMovePosition{}, mStartPosition{};  // world units
    BattleUnitData* mUnit = nullptr;
    BattleUnitData* mTarget = nullptr;  // null: it has found none
};

// Points are pixels, angles radians.
class TaCAi_Func {
public:
    // Which pieces are in the way.
    struct Obstacles {
        bool players = false, enemies = false, walls = false, items = false;
    };

    // On a band as wide as `self`.
    static bool CheckObstacle(b2World* world, const b2Vec2& from, const b2Vec2& to, const b2Body* self,
                              Obstacles obstacles, const std::vector<const b2Body*>& skip);
    static bool OnLineRange(engine::Point from, engine::Point to, const b2Body* body, float width);
    static bool OnSquareRange(engine::Point centre, const b2Body* body, float width, float height,
                              float angle);
    static bool OnCrossRange(engine::Point centre, const b2Body* body, engine::Size extent, float thickness,
                             float angle);
};

class EnemySort {
public:
    // Whether `a` goes first. Of equals both may, so they are no orderings for the standard algorithms.
    static bool sNear(const EnemyAi_ActionData& a, const EnemyAi_ActionData& b);
    static bool sNearFall(const EnemyAi_ActionData& a, const EnemyAi_ActionData& b);
    static bool sNearOuterEdge(const EnemyAi_ActionData& action);
    // Whether a wall with HP stands there.
    static bool sFindWall(int edge, int slot);
};
