// The board as the room sees it. It is told at a round's start by the host, and at a smash and at an action's
// end by who has acted; the others wait for it and go on from there.
#include <algorithm>
#include <tuple>

#include "battle/engine/battle_context.h"
#include "battle/engine/battle_scene.h"
#include "battle/engine/multi/synced_pieces.h"
#include "battle/rules/battle_random.h"
#include "battle/rules/battle_result_data.h"
#include "battle/rules/battle_session.h"
#include "framework/core/data/uuid.h"
#include "multiplayer/sync/battle_sync_data.h"

using Destination = bcd::SYNC_DESTINATION;

void BattleScene::mSendSyncData(int actionSerial, bool afterAction) {
    if (!mSyncData) return;
    const bool isHost = mSyncData->isHost;
    BattleCommunicationData record{bcd::SYNC_DATA{.round = mCurrentRound,
                                                  .action_serial = actionSerial,
                                                  .after_action = afterAction,
                                                  .player_next_order = sPlayerNextOrder,
                                                  .party_hp = BattleResultData::sInstance->mPartyHp,
                                                  .random_seed = Battle::getRandomSeed(),
                                                  .units = Battle::exportPieces(*this),
                                                  .sync_counter = isHost ? mSyncData->nextSyncId() : 0}};
    if (isHost) mSyncData->addSyncDataHistory(record);
    mSyncData->mSetSentSyncDataMessage(mCurrentRound, actionSerial, afterAction, record);
    record.message_id = mLastSyncMessageId = QV_uuid_gen_int32(tamselBase::Data::QV_UUID::self()->state());
    mSyncData->publish(std::move(record), isHost ? Destination::Guest : Destination::Host,
                       bcd::kAwaitAck | bcd::kAtOnce);
}

// Of the action that runs. While it is being settled, the count is already the next one's.
int BattleScene::awaitedSerial() const {
    const bool isBeingSettled = mStep == kStepBattleEnd || (mStep == kStepWaitSync && mSyncDataHandled);
    return mActionSerial - (isBeingSettled ? 1 : 0);
}

BattleScene::BoardAnswer BattleScene::checkBoard(const bcd::SYNC_DATA& board, std::uint64_t senderId) const {
    const auto when =
        std::pair(board.round, board.action_serial) <=> std::pair(mCurrentRound, awaitedSerial());
    if (when < 0 || board.round > mCurrentRound + 1) return BoardAnswer::Stale;
    // Between two actions the last one's unit is still the active one.
    const BattleUnitData* const unit = mGetActiveUnitData();
    const bool hasBegun = unit && !mOrderTable.empty() && unit == mOrderTable.front().unit;
    if (when > 0 || !hasBegun) return BoardAnswer::NotYet;
    // Once he has been offered the unit of a lost member, the action is the host's to end.
    const bool isOffered = mBattleContext->getCurrentState() == EBattleState::MultiHostLostConnectionOccurred;
    return !isOffered && CALC_USER_HASH(unit->mOwnerCode) == senderId ? BoardAnswer::Accepted
                                                                      : BoardAnswer::Stale;
}

BattleScene::BoardAnswer BattleScene::mReceiveSyncData(const BattleCommunicationData& record) {
    const auto& board = record.as<bcd::SYNC_DATA>();
    const bool isOwn = (record.message_id != 0 && record.message_id == mLastSyncMessageId) ||
                       record.sender_id == CALC_USER_HASH(Battle::ownCode());
    // That of a smash comes before that of its action's end.
    const auto when = std::tuple(board.round, board.action_serial, !board.after_action) <=>
                      std::tuple(mCurrentRound, awaitedSerial(), !mFriendSmashReceived);
    if (isOwn || when < 0 || board.units.empty() || mCancelNextScene) return BoardAnswer::Stale;
    if (when > 0 && !endWithoutSmash(board)) return BoardAnswer::NotYet;

    updateSyncData(board);
    mSyncData->startActionWait();  // its sender is there, however long it took
    if (mSyncDataHandled) {
        changeStep(kStepBattleEnd);
    } else if (mActiveBody && mActionSerial != 0) {
        mAttackFrame = mVelocityFrame = mNoHitFrame = mSmashFrame;
        mAttackStack.clear();
        changeStep(kStepBattle);
    }
    return BoardAnswer::Accepted;
}

void BattleScene::updateSyncData(const bcd::SYNC_DATA& board) {
    constexpr int kMaxActions = 1'000'000;
    Battle::applyPieces(*this, board.units, board.action_serial == 0);
    // Last, since making a piece may draw from the generator.
    sPlayerNextOrder = std::clamp(board.player_next_order, 0, kMaxActions);
    BattleResultData::sInstance->setPartyHp(board.party_hp);
    Battle::setRandomSeed(board.random_seed);
    mFriendSmashReceived = false;
}

bool BattleScene::mSendRequestSyncData(std::uint32_t lastSyncId) {
    if (!maySendRequest(bcd::DataType::request_sync_data)) return false;
    const BattleUnitData* const unit = mGetActiveUnitData();
    mSyncData->publish(BattleCommunicationData{bcd::REQUEST_SYNC_DATA{.round = mCurrentRound,
                                                                      .action_serial = awaitedSerial(),
                                                                      .smash_received = mFriendSmashReceived,
                                                                      .last_sync_id = lastSyncId},
                                               unit ? unit->mOwnerCode : ""},
                       Destination::Host, bcd::kAwaitAck | bcd::kAtOnce);
    return true;
}
