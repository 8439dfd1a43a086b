// The shapes in which a skill reaches a piece. Each tests a round target, seen from the skill's user. Pixels,
// and degrees with 0 up the board.
#pragma once

#include "battle/rules/skill_data.h"

namespace Battle {

struct AreaTarget {
    engine::Point offset;  // from the user's centre
    float radius = 0;

    // `direction` is for a skill that aims ahead. The ranges may draw from the generator.
    bool isInAreaOf(const SkillData& skill, const BattleUnitData* user, float direction) const;

    bool mIsInCircleRange(float range) const;
    bool mIsInOvalRange(float rangeX, float rangeY) const;
    // An upright rectangle around the user.
    bool mIsInRectRange(float halfWidth, float halfHeight) const;
    // A bar through the user.
    bool mIsInRotateRectRange(float halfWidth, float halfLength, float angle) const;
    // Two of them on the diagonals.
    bool mIsInCrossRange(float halfWidth, float halfLength) const;
    // A strip that begins at the user.
    bool mIsInOneDirectionRange(float halfWidth, float length, float direction) const;
};

}  // namespace Battle
