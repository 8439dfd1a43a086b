// Enchantments: lasting modifiers and triggers on one piece. EnchantData is one as a skill's file gives it,
// EnchantInfo one that a piece holds; conditions weigh both them and the effects of skills.
#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <span>
#include <string>
#include <vector>

#include "battle/rules/battle_types.h"
#include "battle/rules/skill_types.h"
#include "client/base/json.h"
#include "engine/base/object.h"

namespace Battle {

struct SkillData;

struct SkillEffectEnchantConditionData {
    void mInit(JSON::Value json);
    // 0 when it does not hold for the unit, else 1, or by how much with mCountUp. Both pieces may be null.
    float mGetMagnification(const BattleUnitData* unit, const BattleUnitData* opponent) const;

    ConditionType mType = ConditionType::Always;
    float mValue = 0;
    bool mCountUp = false;
    // Which hits count; zero matches all.
    kBattleKind mElement{};
    kWallTrapKind mWallTrapKind{};
    kWeapon mWeapon{};
    int mClassification = 0;
};
using ConditionList = std::vector<SkillEffectEnchantConditionData>;
// The object under the first key, then those in the array under the second.
ConditionList getConditions(JSON::Value object, JSON::Path one = "condition", JSON::Path many = "conditions");
// 1 without any.
float largestMagnification(std::span<const SkillEffectEnchantConditionData> conditions,
                           const BattleUnitData* unit, const BattleUnitData* opponent);

struct EnchantData {
    void mInit(JSON::Value json, const SkillData& skill);
    bool mIsConditionOk(const BattleUnitData* caster, const BattleUnitData* target) const;

    kEnchantEffectType mEffectType{};
    kEnchantEnableType mEnableType{};
    kEnchantDisableType mDisableType{};
    kEnchantEffectType mTargetEffectType{};  // what an immunity, a resist or a cancel refers to
    std::uint64_t mSkillId = 0;              // of an AutoSkill
    int mSkillLevel = 0;
    std::vector<float> mParams;
    bool mIconInvisible = false;
    int mProbability = 0;  // percent; 0 is 100, and below 0 it comes with the one before it
    int mInitialCount = 0;
    std::vector<kTargetType> mTargetTypes;
    ConditionList mConditions;        // all must hold when it is given
    ConditionList mEnableConditions;  // the first three weigh it from then on
};

// What the resume store and the other members are told of an enchantment.
struct EnchantResumableData {
    kEnchantEffectType mEffectType{};
    kEnchantEnableType mEnableType{};
    kEnchantDisableType mDisableType{};
    kEnchantEffectType mTargetEffectType{};
    std::array<float, 3> mValues{};  // the first is the amount
    bool mIconInvisible = false;
    int mCount = 0;
    std::uint64_t mSkillId = 0;
    int mSkillLevel = 0;
    int mOwnerNumber = kNoPiece, mCasterNumber = kNoPiece;
    std::array<SkillEffectEnchantConditionData, 3> mConditions{};  // an Always ends them
};

struct EnchantInfo : EnchantResumableData {
    void mInit(const BattleUnitData* holder, BattleUnitData* caster, const EnchantData& data);
    // The built-in one of a wall or trap.
    void mInit(const BattleUnitData* holder, BattleUnitData* caster, kEnchantEffectType effect,
               kEnchantEnableType enable, kEnchantDisableType disable, int count, bool iconInvisible,
               const std::vector<float>& values);
    void mInit(const EnchantResumableData& saved) { EnchantResumableData::operator=(saved); }

    // What a trigger does. It may add to and remove from the holder's list, so start a copy.
    void mStart(BattleUnitData* holder, BattleUnitData* other) const;
    bool mIsCountZero() const { return mCount < 1; }
    void mCountDown() { --mCount; }
    float mGetMagnification(const BattleUnitData* unit, const BattleUnitData* opponent) const;
    // Empty for none.
    std::string mGetAddIconName() const;

    // Null for none. Counted: an enchantment outlasts its caster's death, a continue and the round.
    BattleUnitData* caster() const;
    void setCaster(BattleUnitData* caster);

    std::uint64_t mSerial = 0;  // given at its first event, to find it again in a list that changes

private:
    engine::Ref<engine::Object> caster_;
};
using EnchantList = std::list<EnchantInfo>;

}  // namespace Battle
