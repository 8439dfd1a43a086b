// The supporters that the server last named, and the ten of them that the player is offered. Who asks for
// them hands the reply in here. GL thread only.
#pragma once

#include <vector>

#include "client/data/unit_records.h"
#include "client/quests/supporter_info.h"

class HttpReply;

class QuestSupportersData {
public:
    enum Status { kNotLoaded = 0, kLoaded = 1 };
    // The numbers are stored. Any other leaves the order of the draw.
    enum SortCondition : int { kByElement, kByAttack, kByHitPoints, kByTotal, kByRarity, kByFriendPoints };

    static QuestSupportersData* sharedData();

    // Draws a new offer. What the reply lacks counts as empty.
    void setHttpResponse(const HttpReply* reply);
    Status getStatus() const { return status_; }
    void setStatus(Status status) { status_ = status; }

    // The offer, in the stored order.
    const std::vector<SupporterInfo>& getData();
    // Stores the condition. False for one that is no order.
    bool sortBy(SortCondition condition);
    void clear() { offered_.clear(); }

    // The player's choice; a record without a user id is none.
    static void sSetSupporterInfo(const SupporterInfo* chosen) { sSelectedUserId = chosen->user_id; }
    // It is not offered again before the next reply.
    void removeSelectedSupporter();

    // So many different numbers of first to last, ascending.
    static std::vector<int> getUniqueNumbersAtRandom(int count, int first, int last);

private:
    static inline std::uint64_t sSelectedUserId = 0;

    Status status_ = kNotLoaded;
    SortCondition condition_ = kByElement;
    std::vector<SupporterInfo> offered_;
};

// For icons and popups. It has no id, and its skills are named by those of the master data.
UserCardInfo unitOfSupporter(const SupporterInfo::Card& card);

// The order of the supporters, in the local database.
struct AnyPurposeQuestDatabase {
    // By element when none is stored, or a negative one.
    static QuestSupportersData::SortCondition loadSupporterSort();
    static void saveSupporterSort(QuestSupportersData::SortCondition condition);
};
