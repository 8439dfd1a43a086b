// Storing sent records, and resending them to members who have missed them.
#include <algorithm>

#include "multiplayer/sync/battle_sync_data.h"
#include "multiplayer/sync/sync_transport.h"

namespace {

constexpr std::size_t kMaxHistoryLength = 50;
constexpr std::size_t kHistoryTrimCount = 5;

}  // namespace

void BattleSyncData::mSetSentActionMessage(int round, int actionSerial, const Record& record) {
    sentActions.insert_or_assign({round, actionSerial}, record);
}

void BattleSyncData::mSetSentSyncDataMessage(int round, int actionSerial, bool afterAction,
                                             const Record& record) {
    sentSyncData.try_emplace({round, actionSerial, afterAction}, record);
}

std::uint32_t BattleSyncData::nextSyncId() {
    const std::uint32_t id = transport->outbox.nextSequenceNumber();
    maxSyncId = std::max(maxSyncId, id);
    return id;
}

void BattleSyncData::addSyncDataHistory(const Record& record) {
    syncHistory.push_back(record);
    if (syncHistory.size() > kMaxHistoryLength)
        syncHistory.erase(syncHistory.begin(), syncHistory.begin() + kHistoryTrimCount);
}

void BattleSyncData::mReceiveRequestAction(const Record& request) {
    mReceiveRequestQuestResult();
    if (request.common.subject_code != settings->userCode) return;
    const auto& wanted = request.as<bcd::REQUEST_ACTION>();
    if (const auto sent = sentActions.find({wanted.round, wanted.action_serial}); sent != sentActions.end())
        publish(sent->second, Destination::All, bcd::kOrdinary);
}

void BattleSyncData::mReceiveRequestSyncData(const Record& request) {
    const auto& wanted = request.as<bcd::REQUEST_SYNC_DATA>();
    const auto sent = sentSyncData.find({wanted.round, wanted.action_serial, wanted.smash_received});
    if (!isHost) {
        sendACKtoHost(request, request.message_id);
        if (sent != sentSyncData.end()) publish(sent->second, Destination::Host, bcd::kAtOnce);
        return;
    }

    sendACKtoUser(request, request.message_id);
    const auto answer = [&](Record board) {
        board.sender_id = 0;  // publishing replaces 0 with the host's ID
        publishTo(request.sender_id, std::move(board), bcd::kAtOnce);
    };
    if (sent != sentSyncData.end()) return answer(sent->second);
    const auto firstMissed = std::ranges::find_if(syncHistory, [&](const Record& board) {
        return board.as<bcd::SYNC_DATA>().sync_counter > wanted.last_sync_id;
    });
    std::for_each(firstMissed, syncHistory.end(), answer);
}

// A member who was away may ask about an earlier defeat. The host's last decision is enough to answer: if he
// continued, he also continued after every earlier defeat. If he gave up, the battle is over anyway.
void BattleSyncData::mReceiveRequestContinued(const bcd::REQUEST_CONTINUED& request) {
    if (!isHost || sentContinued.type() != Kind::continued) return;
    const auto& last = sentContinued.as<bcd::CONTINUED>();
    if (std::pair(request.round, request.action_serial) <= std::pair(last.round, last.action_serial))
        publish(Record{bcd::CONTINUED{request.round, request.action_serial, last.continued}},
                Destination::All, bcd::kOrdinary);
}

void BattleSyncData::mReceiveRequestQuestResult() {
    if (isHost && !sentQuestResult.empty()) publish(sentQuestResult, Destination::All, bcd::kOrdinary);
}

// Answers only if the host has already taken over the member's units.
void BattleSyncData::mReceiveRequestLostConnectionMember(const std::string& userCode) {
    if (isHost && !battleScene->hasUnitOwnedBy(userCode)) battleScene->mSendLostConnectionMember(userCode);
}
