// What the server says that a won quest has brought. The result pages show it; what the reply lacks is 0,
// false or empty.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "client/base/json.h"
#include "rules/reward_kinds.h"

// One reward: a drop or a bonus.
struct ResultGetItemInfo {
    bool isUnit() const {
        return mKind == rules::namesOf(rules::Reward::unit).drop ||
               mKind == rules::namesOf(rules::Reward::itemCard).drop;
    }
    bool isTicket() const { return mKind == rules::namesOf(rules::Reward::ticket).drop; }

    std::uint64_t mId = 0;  // of a unit: its id in the player's box
    std::string mContentType;
    int mKind = 0;                 // what it is, by rules/reward_kinds.h
    std::uint64_t mContentId = 0;  // in the master data
    bool mIsNew = false;
    int mRarity = 0;
};

struct BattleClearResultData {
    struct _Quest {
        int mScore = 0;
        std::string mScoreLabel;  // the grade, "SS" to "C"
        int mActionCount = 0, mFallCount = 0, mMaxDamage = 0;
        int mActionCountScore = 0, mFallCountScore = 0, mMaxDamageScore = 0;
        int mUnitExp = 0;  // for each of the player's units; twice for the MVP
        std::uint64_t mMvpUserCardId = 0;
        bool mHasNoContinueBonus = false;

        // ---- The rankings: of the mesh where the quest was played, and of the player's home mesh.
        std::string mLocationName, mBaseMeshName;
        bool mIsBestRanking = false;
        int mMemberRank = 0;
        int mBeforeRank = 0, mAfterRank = 0;
        int mBeforePoint = 0, mAfterPoint = 0;
        int mMeshBeforeRank = 0, mMeshAfterRank = 0;

        ResultGetItemInfo mNormalBonus, mGradeBonus, mNoContinueBonus;
        int mMatchingUserCount = 0, mMatchingPoint = 0;  // premium points for playing with new people
    };

    // A unit of the party. A place without one has the user card id 0.
    struct Card {
        std::uint64_t mUserCardId = 0;
        std::string mUserCode;  // its owner's
        int mLuckWithBonus = 0;
        int mExp = 0;  // in all, after the battle
        int mBeforeLevel = 0, mLevel = 0;
        std::uint64_t mCardId = 0;
        std::vector<ResultGetItemInfo> mSpecialBonus;
    };

    int mExp = 0;    // the player's gain
    int mMoney = 0;  // before the grade's factor

    std::string mSupporterName;
    int mSupporterLevel = 0;
    bool mSupporterIsFriend = false;
    std::string mSupporterCode;

    _Quest mQuest;
    std::array<Card, 4> mCards;
    std::vector<ResultGetItemInfo> mDrops;
    std::vector<std::uint64_t> mInspirationSkillIds;
    int mFirstClearBonusPointCount = 0;
    std::vector<ResultGetItemInfo> mFirstClearBonus;
};

ResultGetItemInfo createResultItemInfo(JSON::Value item);
// Nothing unless the reply has a "result" with "user", "supporter" and "quest".
std::optional<BattleClearResultData> createBattleClearResult(JSON::Value reply);
