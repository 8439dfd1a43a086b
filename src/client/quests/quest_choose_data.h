// What the player has chosen on the way from the quest menu into a battle. No scene hands it to the next:
// each overwrites the fields that it decides, and a new visit starts from the last choice.
#pragma once

#include <cstdint>
#include <string>

#include "client/quests/supporter_info.h"

// What the quest list showed of a quest.
struct QuestDisplayInfo {
    std::string title;
    int staminaCost = 0;  // after an event's discount
    bool cleared = false;
    bool multiOnly = false;
};

class QuestChooseDataObject {
public:
    enum class QUEST_TYPE { Normal, Special, Ticket };
    enum class PlayType { Single, Host, Guest };
    enum class InviteType { ByPosition, ByMessage };

    static constexpr QUEST_TYPE DEFAULT_QUEST_TYPE = QUEST_TYPE::Normal;
    static constexpr PlayType DEFAULT_PLAY_TYPE = PlayType::Single;
    static constexpr InviteType DEFAULT_INVITE_TYPE = InviteType::ByPosition;
    static constexpr std::int64_t DEFAULT_STAGE_ID = 10001;
    static constexpr std::int64_t DEFAULT_QUEST_ID = 1000101;
    static constexpr std::uint64_t DEFAULT_DECK_ID = 0;

    QuestChooseDataObject();

    // Special and ticket quests share their stages and the server's paths.
    bool isNormalQuest() const { return questType == QUEST_TYPE::Normal; }

    // Country and total are neither kept nor given back.
    void setSupporterInfo(const SupporterInfo* info);
    void getSupporterInfo(SupporterInfo* info) const;

    QUEST_TYPE questType = DEFAULT_QUEST_TYPE;
    PlayType playType = DEFAULT_PLAY_TYPE;
    InviteType inviteType = DEFAULT_INVITE_TYPE;
    std::int64_t stageId = DEFAULT_STAGE_ID;
    std::int64_t questId = DEFAULT_QUEST_ID;
    std::uint64_t deckId = DEFAULT_DECK_ID;  // for a room
    std::uint64_t supporterId = 0;           // a user's id; 0 for none
    std::uint64_t challengeId = 0;           // of the current attempt
    bool questWasCleared = false;            // when it was chosen
    std::string locationName;                // of the mesh in which the player stands
    QuestDisplayInfo summary;

private:
    SupporterInfo supporter_;
};

using QuestType = QuestChooseDataObject::QUEST_TYPE;
using PlayType = QuestChooseDataObject::PlayType;
using InviteType = QuestChooseDataObject::InviteType;
