// Keeps the members of one battle in step over the room's broker. The loader starts it, the battle takes it
// over, pumps it once a frame and stops it. For the GL thread, where nothing but mStop waits for the network.
//
//   publish -> outbox -> command thread -> line -> broker
//   broker -> line -> MQTT thread -> receive queues -> mProcessRecieveQueue -> mPop... -> the battle
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

#include "framework/core/platform/result.h"
#include "multiplayer/records/battle_communication_data.h"
#include "multiplayer/sync/sync_listeners.h"

struct MultiSessionParams;

class BattleSyncData {
public:
    using Record = BattleCommunicationData;
    using Destination = bcd::SYNC_DESTINATION;
    using Kind = bcd::DataType::TYPE;

    enum class LEAVE_REASON { GaveUp, DiscardedByHost, LostConnection };

    // Results, and values of lastError.
    static constexpr int kStopping = tamselBase::resultCode(0x80000001);
    static constexpr int kNoSuchThing = tamselBase::resultCode(0x80000002);
    static constexpr int kLineError = tamselBase::resultCode(0x80000004);
    static constexpr int kNoEnvelope = tamselBase::resultCode(0x80000020);
    static constexpr int kEnvelopeError = tamselBase::resultCode(0x80000080);  // see lastEnvelopeResult
    static constexpr int kRecordError = tamselBase::resultCode(0x80000100);    // see lastDecodeResult

    // ---- The game's session. It lasts until the next one starts: a stopped one takes every call and does
    // nothing.
    static BattleSyncData* spInstance;
    // For the room that the player is in. 0 with the session in *out, or a failure with null.
    static int mStart(BattleSyncData** out, SyncLoaderListener* deckScene, bool isHost);
    // From the loader to the battle.
    static int mStart(BattleSyncData** out, SyncBattleListener* battleScene);

    // ---- Any session
    BattleSyncData(const MultiSessionParams& room, const std::string& userCode, bool isHost);
    ~BattleSyncData();
    int start(SyncLoaderListener* deckScene);
    void bind(SyncBattleListener* battleScene);
    // For a scene that goes away; nothing when it is not the bound one.
    void unbind(const SyncLoaderListener* deckScene);
    void unbind(const SyncBattleListener* battleScene);
    // Takes two seconds at most.
    void mStop(bool flushFirst);
    bool isStopped() const;
    // On a guest 0 until the start document has come.
    std::uint64_t hostId() const;

    // ---- Sending. The flags are bcd::PublishFlags. 0 also for a record that its flags let drop; kStopping;
    // kNoSuchThing when the destination is Member and the record's targetId names none.
    int publish(Record record, Destination destination, std::uint32_t flags);
    // To all.
    int mPublish(Record record, std::uint32_t flags, bool atOnce);
    // At once, or the last record of this kind is older than the batch interval.
    bool isAllowPublish(Kind kind, std::uint32_t flags) const;
    // At once, or it repeats no kind and the last message to all is older than the batch interval.
    bool mIsAllowPublish(std::uint32_t flags, Kind kind) const;
    // A guest knocks; forced for the first time.
    void mSendJoined(bool force);
    int sendWeeahMessage(std::uint32_t cheerId);

    // ---- What was sent, for those who ask for it again
    void mSetSentActionMessage(int round, int actionSerial, const Record& record);
    void mSetSentSyncDataMessage(int round, int actionSerial, bool afterAction, const Record& record);
    // The host's next sync_counter.
    std::uint32_t nextSyncId();
    void addSyncDataHistory(const Record& record);
    Record sentQuestResult, sentContinued;

    // ---- Receiving. The pump, once a frame; then the battle takes what it is ready for. True when
    // something was taken.
    void mProcessRecieveQueue();
    bool mPopActionMessage();
    bool mPopSyncDataMessage();
    bool mPopQuestResultMessage();
    void mPopContinuedMessage();

    // ---- Waiting for a member
    void startActionWait();
    // Negative when the time is over; the largest int while no wait has begun.
    int mGetRemainLostConnectionSec() const;
    bool mIsLostConnectionActionMember() const;
    bool mIsLostConnection() const;
    void mAddLostConnectionMember(const std::string& userCode);
    bool mIsLostConnectionMember(const std::string& userCode) const;

    // ---- Going. Tells the others and stops. For LostConnection the battle changes to the step of that name.
    void leaveSession(LEAVE_REASON reason);

    const bool isHost;
    std::atomic<bool> keepAliveEnabled = true;
    std::atomic<int> lastError = 0, lastDecodeResult = 0, lastEnvelopeResult = 0;
};
