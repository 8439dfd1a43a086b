// One unit's instance of a skill: its gauge, its marks and, for a skill that may still spark in the battle (a
// hirameki), the condition under which it does.
#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <string>
#include <vector>

#include "battle/rules/skill_data.h"

namespace Battle {

// Per mille, for the levels 1 to 4 of the sparkles that tell of an inspiration.
using SparkleWeights = std::array<int, 4>;
// One draw. 0 where the weights leave room for none.
int drawSparkleLevel(const SparkleWeights& weights);

struct HiramekiCondition {
    // The first rare level-up of a battle doubles the chance of the next spark.
    static inline bool sEnableLevelUpInspirationBonus = false, sDoneLevelUpInspirationBonus = false;
    static void sResetFlags() { sEnableLevelUpInspirationBonus = sDoneLevelUpInspirationBonus = false; }

    void mInit(std::string kind, std::uint64_t skillId, int level, int probability,
               std::uint64_t targetSkillId, std::uint64_t id, std::string inspirationUuid, int rarity);
    // Rolls. On success the candidate has a full gauge, what it outgrows is off, and the caller activates it.
    bool mIsConditionOk(BattleUnitData* unit, const SkillData& skill, const UnitList& units,
                        SkillInfo& candidate) const;

    bool isLevelUp() const { return mKind == "levelup"; }
    bool isNewSkill() const { return mKind == "inspiration"; }
    bool isDerivation() const { return mKind == "derivation"; }
    // The unit's own move gets better: it levels up, or is derived from itself with an extension.
    bool isImprovement() const { return isLevelUp() || (isDerivation() && mSkillId == mTargetSkillId); }

    std::string mKind;  // empty for an ordinary skill
    std::uint64_t mSkillId = 0;
    int mLevel = 0;
    int mProbability = 0;  // per mille
    std::uint64_t mTargetSkillId = 0;
    std::uint64_t mId = 0;  // a user skill id
    std::string mInspirationUuid;
    int mRarity = 0;
};

// What the resume store and the other members are told of a skill.
struct SkillResumableData {
    bool mIsUsing = false;  // chosen for the next action
    bool mIsActivated = false;
    int mGp = 0;
    std::uint64_t mUserSkillId = 0, mSkillId = 0;
    int mLevel = 0, mExtensionId = 0;
    int mOwnerNumber = kNoPiece;
    // The hints that a spark is near: bobbing, sparkles of the strength 1 to 4, a heart.
    bool mAppealFlag1 = false, mAppealFlag2 = false;
    int mAppeal2Effect = 0;
    bool mAppealFlag3 = false;
};

struct SkillInfo : SkillResumableData {
    // The skill screens have no owner.
    void mInit(BattleUnitData* owner, std::uint64_t skillId, int level, int extensionId);
    static SkillInfo sSetupInfo(BattleUnitData* owner, std::uint64_t skillId, int level, int extensionId,
                                std::uint64_t userSkillId, int rarity, bool activated);
    static SkillInfo sSetupInfo(BattleUnitData* owner, std::uint64_t skillId, int level, int extensionId,
                                bool activated, const HiramekiCondition& condition);
    static bool sLoadResume(SkillInfo& skill);

    kSkillType type() const { return mData ? mData->mType : kSkillType::None; }
    bool isActivated(kSkillType wanted) const { return mIsActivated && type() == wanted; }
    // A growth is one only until its move has grown.
    bool isCandidate() const {
        return mData && !mIsActivated && (!mCondition.isImprovement() || replacedSkill());
    }
    // Whose place a growth takes. Null when its move has grown already: each does so once in a battle.
    SkillInfo* replacedSkill() const;

    // Whether it can be used now.
    bool mIsConditionOk(bool checkGauge) const;
    void mFillGp() { mGp = mData->mNeedGp; }

    // 1 to 4; 0 for an ordinary skill.
    int mGetInspirationStrong() const;
    void mUpdateAppealFlags();
    bool mIsHiramekiConditionOk(BattleUnitData* unit, const UnitList& units);

    bool mStartPassiveSkill(BattleUnitData* unit, float* delay);
    bool mStartTargetEffect(BattleUnitData* target) const;
    bool mStartNonTargetEffect(BattleUnitData* unit, DelayNodeList& delayNodes) const;

    SkillData::Shared mData;           // set in every skill of a unit
    BattleUnitData* mOwner = nullptr;  // the newest piece that stands for the unit
    HiramekiCondition mCondition;
    int mRarity = 0;
};

// A list, so that a skill stays where it is while others are added.
using SkillList = std::list<SkillInfo>;
using SkillPointers = std::vector<SkillInfo*>;

}  // namespace Battle
