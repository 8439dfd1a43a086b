// The pump, and what the battle takes from it. A record is moved out of its queue before a scene hears of it,
// as the scene may stop the session then and there.
#include "framework/core/platform/log.h"
#include "multiplayer/sync/battle_sync_data.h"
#include "multiplayer/sync/sync_transport.h"

namespace {

constexpr tamselBase::ModuleLog debugLog{.tag = "ZQ_BATTLE", .level = 3};

}  // namespace

void BattleSyncData::mProcessRecieveQueue() {
    if (stopped_) return;
    noticeFailure();
    if (sessionState_ == SessionState::BailedOut) return showBailout();
    if (!transport_->line().connectedAt()) return;

    for (const Destination destination : bcd::kDestinations) executeRecieveCummandA(destination);
    if (discarded_) leaveAsDiscarded();
    if (keepAliveEnabled && !stopped_) processKeepAlive();
}

void BattleSyncData::executeRecieveCummandA(Destination destination) {
    while (const std::optional<Record> record = transport_->takeReceived(destination)) {
        if (!isSendersToSend(*record)) continue;
        if (battleScene_) {
            if (!handleInBattle(*record)) return;
        } else if (deckScene_) {
            return handleBeforeBattle(*record);  // one in a frame
        } else if (record->type() == Kind::sync_data) {
            pushReceivedSyncDataQueue(*record);
        } else {
            handleCommonly(*record);
        }
    }
}

// By the id in the header: the sender's code stays a guest's on the sync data that the host passes on.
bool BattleSyncData::isSendersToSend(const Record& record) {
    const bool fromHost = !members_.empty() && record.sender_id == hostId();
    switch (record.type()) {
        case Kind::quest_result:
        case Kind::continued:
        case Kind::lost_connection_member:
        case Kind::DISCARD:
        case Kind::GUEST_RESIGNED:
            return fromHost;
        case Kind::sync_data:
            return isHost ? findMember(record.sender_id) != nullptr : fromHost;
        case Kind::LEAVE_SESSION: {
            const std::uint64_t leaver = record.as<bcd::LEAVE_SESSION>().user_id;
            return leaver == 0 ? fromHost : leaver == record.sender_id;
        }
        default:  // an action is judged by the battle, a start document by its own list of members
            return true;
    }
}

// False when the pass ends with it.
bool BattleSyncData::handleInBattle(const Record& record) {
    switch (record.type()) {
        case Kind::action:
            receivedActions_.push_back(record);
            break;
        case Kind::sync_data:
            mReceiveSyncData(record);
            break;
        case Kind::quest_result:
            receivedQuestResult_ = record.as<bcd::QUEST_RESULT>();
            break;
        case Kind::continued:
            mReceiveContinued(record.as<bcd::CONTINUED>());
            break;
        case Kind::request_action:
            mReceiveRequestAction(record);
            break;
        case Kind::request_sync_data:
            mReceiveRequestSyncData(record);
            break;
        case Kind::request_continued:
            mReceiveRequestContinued(record.as<bcd::REQUEST_CONTINUED>());
            break;
        case Kind::request_quest_result:
            mReceiveRequestQuestResult();
            break;
        case Kind::request_lost_connection_member:
            mReceiveRequestLostConnectionMember(record.common.subject_code);
            break;
        case Kind::lost_connection_member:
            battleScene_->mReceiveLostConnectionMember(record.common.subject_code);
            break;
        case Kind::WEEAH_MESSAGE:
            battleScene_->onReceiveWeeahMessage(record.common.sender_code,
                                                record.as<bcd::WEEAH_MESSAGE>().cheer_id);
            break;
        case Kind::joined:
            mReceiveJoined(record);
            return false;
        case Kind::emergency_bailout:
            battleScene_->mReceiveEmergencyBailout(record.common.subject_code);
            return false;
        default:
            handleCommonly(record);
    }
    return true;
}

void BattleSyncData::handleBeforeBattle(const Record& record) {
    switch (record.type()) {
        case Kind::joined:
            return mReceiveJoined(record);
        case Kind::joined_ACK:
            return onReceiveJoinedACK(record);
        default:
            return handleCommonly(record);
    }
}

void BattleSyncData::handleCommonly(const Record& record) {
    switch (record.type()) {
        case Kind::KEEP_ALIVE:
            return onReceiveKeepAlive(record);
        case Kind::DISCARD:
            sendACKtoHost(record, 0);
            discarded_ = true;
            return;
        case Kind::GUEST_RESIGNED:
            return onRecieveGuestResigned(record);
        case Kind::LEAVE_SESSION:
            return onRecieveLeaveSession(record.as<bcd::LEAVE_SESSION>());
        case Kind::ACK:
            return processRecievedACK(record.as<bcd::ACK>());
        default:
            return;
    }
}

// A guest's board goes to the host, who numbers it and passes it on.
void BattleSyncData::mReceiveSyncData(const Record& record) {
    Record board = record;
    if (isHost) {
        board.as<bcd::SYNC_DATA>().sync_counter = nextSyncId();
        addSyncDataHistory(board);
    }
    if (record.destination == Destination::Host) {
        sendACKtoUser(record, record.message_id);
        Record passedOn = board;
        passedOn.sender_id = 0;  // becomes the host's
        publish(std::move(passedOn), Destination::Guest, bcd::kAwaitAck | bcd::kAtOnce);
    }
    sendACKtoUser(record, 0);
    pushReceivedSyncDataQueue(std::move(board));
}

void BattleSyncData::pushReceivedSyncDataQueue(Record record) {
    const std::uint32_t id = record.as<bcd::SYNC_DATA>().sync_counter;
    maxSyncId_ = std::max(maxSyncId_, id);
    receivedSyncData_.emplace(id, std::move(record));
}

void BattleSyncData::mReceiveContinued(const bcd::CONTINUED& decision) {
    if (!receivedContinued_ || (decision.round >= receivedContinued_->round &&
                                decision.action_serial >= receivedContinued_->action_serial))
        receivedContinued_ = decision;
}

void BattleSyncData::processRecievedACK(const bcd::ACK& ack) {
    if (ack.type == Kind::request_sync_data) syncRequestPending_.reset();
    if (ack.type == Kind::KEEP_ALIVE)
        lastKeepAliveAck_ = tamselBase::util::QVTimeHelper::getMilliTimeAsDouble();
}

// ---- What the battle takes

bool BattleSyncData::mPopActionMessage() {
    using enum SyncBattleListener::ActionAnswer;
    if (!battleScene_ || receivedActions_.empty()) return false;
    Record record = std::move(receivedActions_.front());
    receivedActions_.pop_front();

    const auto answer = battleScene_->mReceiveAction(record.as<bcd::ACTION_DATA>(), record.sender_id);
    if (answer != NotYet && answer != SequenceGap) return true;
    if (!stopped_)
        receivedActions_.insert(answer == NotYet ? receivedActions_.begin() : receivedActions_.end(),
                                std::move(record));
    return false;
}

bool BattleSyncData::mPopSyncDataMessage() {
    if (!battleScene_ || stopped_) return false;
    if (receivedSyncData_.empty()) {
        // The request or its acknowledgement may be lost, too.
        const bool asked =
            syncRequestPending_ && syncRequestPending_->elapsed() <= settings_->keepAliveInterval;
        if (!isHost && !asked && battleScene_->mSendRequestSyncData(maxSyncId_))
            syncRequestPending_.emplace();
        return false;
    }

    const Record record = std::move(receivedSyncData_.extract(receivedSyncData_.begin()).mapped());
    const bool applied = battleScene_->mReceiveSyncData(record);
    if (record.as<bcd::SYNC_DATA>().force_clear) {
        debugLog("received force sync clear message. MID=%d", static_cast<int>(record.message_id));
        for (const auto& [id, dropped] : std::exchange(receivedSyncData_, {}))
            debugLog("force cleard message. MID=%d", static_cast<int>(dropped.message_id));
    }
    return applied;
}

bool BattleSyncData::mPopQuestResultMessage() {
    if (!battleScene_ || stopped_) return false;
    const bool waiting = battleScene_->isWaitingForContinue() || battleScene_->isWaitingForQuestResult();
    if (!receivedQuestResult_) {
        if (waiting && !isHost) battleScene_->mSendRequestQuestResult();
        return false;
    }
    if (!waiting && !receivedQuestResult_->given_up) return false;
    battleScene_->mReceiveQuestResult(*std::exchange(receivedQuestResult_, std::nullopt));
    return true;
}

void BattleSyncData::mPopContinuedMessage() {
    if (mPopQuestResultMessage() || !battleScene_ || stopped_ || !battleScene_->isWaitingForContinue())
        return;
    if (receivedContinued_)
        battleScene_->mReceiveContinued(*std::exchange(receivedContinued_, std::nullopt));
    else
        battleScene_->mSendRequestContinued();
}
