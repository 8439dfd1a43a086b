// What belongs to one action, from the choice of its unit until its end is settled. The scene empties all of
// it at once where the next action begins.
#pragma once

#include "battle/rules/battle_types.h"

namespace Battle {

struct ActionState {
    // Emptied once the action is settled, too: what is weighed until the next must not count its hits.
    struct CountData {
        // The combo units that pass every filter; a filter of zero passes all.
        int mGetHitCount(kBattleKind element, kWallTrapKind kind, kWeapon weapon, int classification,
                         bool objectsOnly) const;

        int combo = 0, hits = 0, backAttacks = 0, wallHits = 0;
        int chain = 0;  // units that joined in a skill
        UnitList comboUnits;
    };

    static constexpr int kForcedStop = 10000;  // as a mAttackFrame: the unit stands, and hits no more
    static constexpr int kNoSmashYet = -1, kEndedWithoutSmash = 20000;  // as a mSmashFrame

    // Physics steps since the launch.
    int mAttackFrame = 0;
    int mVelocityFrame = 0;          // a skill can wind it back
    int mNoHitFrame = 0;             // hits are spaced by it
    bool mSkillEffectPause = false;  // a step waits for what it has set off
    CountData mCountData;

    bool mEnemyAttackStarting = false;  // its announcement is due
    bool mEnemyAttackWaiting = false;
    float mEnemyAttackWait = 0;  // seconds until it moves

    bool mSmashStarted = false;
    int mSmashFrame = kNoSmashYet;
    bool mSkillUsedInAction = false;  // a skill has sparked in it
    int mCooperationCount = 0;

    // In a room.
    bool mActorHasReported = false;      // he has seen that it is his turn
    bool mWatchingFriendAttack = false;  // it is another member's, replayed
    bool mFriendAttackStarting = false;
    bool mFriendSmashReceived = false;
    int mLastActionFrame = -1;      // the tick of his last message
    bool mSyncDataHandled = false;  // the board at its end is told, or awaited
};

}  // namespace Battle
