// A skill's definition at one level, read from its files and shared by all who have the skill: its effects,
// the enchantments that it gives, its area and its animations.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "battle/rules/enchant_data.h"

class BattleDelayNode;
class BattleField;

namespace Battle {

struct SkillInfo;
// Made, but neither added nor started: the smash does that for all of them at once.
using DelayNodeList = std::vector<engine::Ref<BattleDelayNode>>;

struct SkillEffectData {
    // A number from mCount to mMaxCount.
    int drawCount() const;

    kSkillEffectType mType{};
    Calculation mCalcType{};
    kWallTrapKind mWallTrapKind{};  // with mElement: which walls and items it is for, or what it makes
    kBattleKind mElement{};
    float mValue = 0, mMaxValue = 0;
    int mCount = 0, mMaxCount = 0;
    std::vector<kTargetType> mTargetTypes;  // none: the caster
    ConditionList mConditions;
};

// One animation of a skill (skill_animations.cpp).
struct SsbaData {
    enum class Target { Caster = 1, Each, First, AllButFirst, FirstOrCaster, Cutin = 100 };
    enum class Delay { WithPrevious = 1, AfterPrevious, EndingWithPrevious };
    enum class ZOrder { BelowTarget = 2, Topmost, Bottommost };

    void mInit(JSON::Value json);
    void mInitCutin();
    // `start` and `end` are the seconds of the chain's latest link.
    void mStart(BattleField* scene, BattleUnitData* caster, const SkillData& skill, const UnitList& targets,
                float& start, float& end, engine::Point point, float angle) const;
    // Gives its duration.
    float mStartOne(BattleField* scene, BattleUnitData* caster, BattleUnitData* target,
                    const SkillData& skill, float start, float end, engine::Point point, float angle) const;

    std::string mFileName;
    Target mTargetType{};
    Delay mDelayType{};
    ZOrder mZOrderType{};
};

// Caster and target may be null wherever they are asked for.
struct SkillData {
    using Shared = std::shared_ptr<const SkillData>;
    static constexpr std::uint64_t kStandardSmashId = 70000000000;

    // ---- Loading (skill_data.cpp). Who holds a definition keeps it when the cache is cleared.
    static Shared sGetData(std::uint64_t skillId, int level, int extensionId);
    // Never null: without a file the definition does nothing.
    static Shared sAddData(std::uint64_t skillId, int level, int extensionId);
    static std::shared_ptr<SkillData> createSkillData() { return std::make_shared<SkillData>(); }
    static void sClearCacheTable();
    void mInit();
    void mLoadJson(JSON::Value entry, bool extension);

    // Digits of the id.
    kBattleKind mGetElement() const;
    kWeapon mGetWeapon() const;
    unsigned mGetClassType() const;

    // ---- Totals over the effects (skill_totals.cpp). Each may draw from the generator.
    float mGetTotalValue(kSkillEffectType type, const BattleUnitData* caster, const BattleUnitData* target,
                         float base) const;
    int mGetTotalAttack(const BattleUnitData* caster, const BattleUnitData* target,
                        const SkillInfo* skill) const;
    int mGetTotalHitRate(const BattleUnitData* caster, const BattleUnitData* target) const;
    int mGetTotalHeal(const BattleUnitData* caster, const BattleUnitData* target) const;
    int mGetTotalCure(const BattleUnitData* caster, const BattleUnitData* target) const;
    int mGetTotalKnockback(const BattleUnitData* caster, const BattleUnitData* target) const;
    int mGetTotalActionCountAdd(const BattleUnitData* caster, const BattleUnitData* target) const;
    bool mGetDefenseIgnore(const BattleUnitData* caster, const BattleUnitData* target) const;
    int mGetTotalDisableProbability() const;
    int mGetTotalCallReinforceCount() const;
    float mGetMinMaxLuckValue(kSkillEffectType type, const BattleUnitData* unit) const;
    int mGetMinMaxLuckAttack(const BattleUnitData* unit) const;
    // The largest int for no limit.
    int mGetTargetCount() const;
    // In pixels from the caster's centre.
    std::vector<float> mGetAreaRanges(const BattleUnitData* caster) const;

    bool mIsTarget(kTargetType type) const;
    static bool sIsTarget(kTargetType type, const std::vector<kTargetType>& types);
    static bool sIsTarget(const BattleUnitData* caster, const BattleUnitData* target,
                          const std::vector<kTargetType>& types);

    // ---- Taking effect (skill_effects.cpp). Each tells whether anything happened.
    bool mStartPassiveEffect(BattleUnitData* unit, SkillInfo* skill, float* delay) const;
    bool mStartTargetEffectAddEnchants(BattleUnitData* caster, BattleUnitData* target) const;
    bool mStartNonTargetEffect(BattleUnitData* unit, DelayNodeList& delayNodes) const;

    // ---- Showing (skill_animations.cpp)
    // Gives the second at which the last animation ends.
    float mStartSsbas(BattleField* scene, BattleUnitData* caster, const UnitList& targets, float delay,
                      engine::Point point, float angle) const;
    void mStartTriggerCutin(const BattleUnitData* caster, float* delay) const;

    std::uint64_t mSkillId = 0;
    int mLevel = 0, mExtensionId = 0;
    std::string mName, mDescription, mShortDescription;
    kSkillType mType = kSkillType::None;
    int mNeedGp = 0;
    int mWallBreakLevel = 0, mInspirationLevel = 0;
    int mCooperate = 0;  // percent
    int mRarity = 0;
    AreaType mAreaType = AreaType::Board;
    unsigned mTargetRandomType = 0;
    float mEnableValue = 0;  // the percentage of its HP at which an enemy's passive skill fires
    int mIconType = 0;
    float mAreaAngle = 0, mAreaRadiusScale = 1;  // of the bars
    std::vector<float> mAreaRanges;
    std::vector<SkillEffectData> mEffects;
    std::vector<EnchantData> mEnchants;
    std::vector<SsbaData> mSsbaDatas;

private:
    int totalAsInt(kSkillEffectType type, const BattleUnitData* caster, const BattleUnitData* target,
                   float base) const;
};

}  // namespace Battle
