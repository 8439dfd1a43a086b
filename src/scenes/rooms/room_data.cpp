#include "scenes/rooms/room_data.h"

#include <algorithm>

#include "app/chrome/split_marquee.h"
#include "app/units/unit_images.h"
#include "app/widgets/colors.h"
#include "app/widgets/screen.h"
#include "client/base/format_text.h"
#include "client/data/player_records.h"
#include "client/data/user_friends.h"
#include "client/quests/quest_manager.h"

using namespace engine;

namespace {

constexpr Point kBossPosition{30, 30}, kBossCaptionPosition{30, 12};
constexpr float kBossScale = 0.39f, kMarkScale = 0.8f;
constexpr Point kTitlePosition{58, 30}, kMultiMarkPosition{54, 28};
constexpr float kTitleIntoMultiMark = 13, kTitleInset = 10;
constexpr float kDescriptionInset = 25, kDescriptionY = 15;
constexpr Point kLeaderPosition{115, 45.5f}, kCountPosition{248, 46};
constexpr float kLeaderWidth = 92;
constexpr Point kFirstMarkPosition{229, 46}, kSecondMarkPosition{215, 46};
constexpr Point kCommentPosition{57, 57};
constexpr float kCommentWidth = 190;
constexpr Color kFullColor{255, 110, 100};

RoomData roomOf(JSON::Value room) {
    const std::uint64_t leaderMemberId = JSON::asId(JSON::getValue(JSON::getArray(room, "member_ids"), 0));
    return {.stageId = JSON::getId(room, "stage_id"),
            .questId = JSON::getId(room, "quest_id"),
            .roomId = JSON::getString(room, "id"),
            .leaderNickname = JSON::getString(room, "leader_nickname"),
            .questTitle = JSON::getString(room, "quest_title"),
            .ownerComment = JSON::getString(room, "owner_comment"),
            .totalMembers = JSON::getInteger32(room, "total_members"),
            .multiOnly = JSON::getBool(room, "multi_only"),
            .special = JSON::getBool(room, "special"),
            .sameMesh = isOwnBaseMesh(JSON::getId(room, "owner_base_mesh_id")),
            .friendLeader = UserFriends::getInstance()->find(leaderMemberId) != nullptr};
}

bool roomDataCompare(const RoomData& one, const RoomData& other) {
    return std::tie(one.friendLeader, one.sameMesh) > std::tie(other.friendLeader, other.sameMesh);
}

void addQuest(Sprite* row, const RoomData& room, const QuestBean& quest) {
    if (screen::add(row, UnitImageCreator::createSubImage(static_cast<std::int64_t>(quest.bossImageNumber)),
                    {.at = kBossPosition, .scale = kBossScale}))
        screen::addPicture(row, "qst_txt_boss_v_1_1_0.png", {.at = kBossCaptionPosition});

    const float width = row->getContentSize().width;
    Point title = kTitlePosition;
    if (room.multiOnly) {
        const Sprite* const mark =
            screen::addPicture(row, "qst_local_icon_multi.png",
                               {.at = kMultiMarkPosition, .anchor = screen::kLeft, .scale = kMarkScale});
        title.x += mark->getContentSize().width - kTitleIntoMultiMark;
    }
    screen::addLabel(row, room.questTitle, {.size = 13, .maxWidth = width - kTitleInset - title.x},
                     {.at = title, .anchor = screen::kLeft});
    screen::addLabel(row, quest.description, {.size = 10, .color = screen::kOrange, .stroke = kBlack},
                     {.at = {width - kDescriptionInset, kDescriptionY}, .anchor = screen::kRight});
}

void addPeople(Sprite* row, const RoomData& room) {
    screen::addLabel(row, room.leaderNickname, {.size = 9, .stroke = kBlack, .maxWidth = kLeaderWidth},
                     {.at = kLeaderPosition, .anchor = screen::kLeft});
    screen::addLabel(
        row, formatText("%d/%d", room.totalMembers, kRoomSlots),
        {.size = 9, .color = room.totalMembers == kRoomSlots ? kFullColor : kWhite, .stroke = kBlack},
        {.at = kCountPosition});
    if (room.sameMesh)
        screen::addPicture(row, "qst_local_icon_flag.png", {.at = kFirstMarkPosition, .scale = kMarkScale});
    if (room.friendLeader)
        screen::addPicture(
            row, "qst_local_icon_friend.png",
            {.at = room.sameMesh ? kSecondMarkPosition : kFirstMarkPosition, .scale = kMarkScale});
    screen::add(row, SplitMarquee::create(room.ownerComment, kCommentWidth, true), {.at = kCommentPosition});
}

}  // namespace

bool isOwnBaseMesh(std::uint64_t meshId) {
    return meshId != 0 && meshId == UserProfileManager::getInstance()->base_mesh_id;
}

std::vector<RoomData> RoomData::listOf(JSON::Value reply) {
    std::vector<RoomData> rooms;
    for (const JSON::Value room : JSON::elements(reply, "rooms")) rooms.push_back(roomOf(room));
    std::ranges::stable_sort(rooms, roomDataCompare);
    return rooms;
}

Sprite* RoomData::createRow() const {
    QuestStageModel stage;
    if (!QuestStageDataObject::readStageJson(stageId, stage, special)) return nullptr;
    const QuestBean* const quest = QuestManager::searchQuestBean(questId, stage.quests);
    Sprite* const row = Sprite::create(special ? "qst_btn_stage_bg_multi_02_v_2_1_0.png"
                                               : "qst_btn_stage_bg_normal_02_v_2_1_0.png");
    if (!quest || !row) return nullptr;
    addQuest(row, *this, *quest);
    addPeople(row, *this);
    return row;
}
