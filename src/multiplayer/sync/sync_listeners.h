// What the battle's sync asks of the two scenes that it serves, one after the other: the loader, while the
// members find each other, and the battle. All calls come on the GL thread, and any of them may stop the
// sync.
#pragma once

#include <cstdint>
#include <string>

class BattleCommunicationData;
namespace bcd {
struct ACTION_DATA;
struct CONTINUED;
struct QUEST_RESULT;
struct SYNC_DATA;
}  // namespace bcd

enum class JoinStep { None, WaitingForGuests, Joining, Load, Left, NetworkError };

class SyncLoaderListener {
public:
    // On the host: the battle's start document, which names the members and which the guests are sent.
    virtual std::string getStartJson() const = 0;
    // On a guest: makes the host's document the battle's, and seeds the generator. False when it is refused.
    virtual bool applyStartJson(const std::string& text) = 0;
    // Load, Left or NetworkError.
    virtual void setJoinStep(JoinStep step) = 0;

protected:
    ~SyncLoaderListener() = default;
};

// What only the host may say arrives only from the host. Whose move it is, the battle knows.
class SyncBattleListener {
public:
    enum class ActionAnswer {
        Applied = 0,
        Stale = 2,        // dropped; also for one that was not the sender's to send
        NotYet = 4,       // waits, and holds up none of those behind it
        SequenceGap = 8,  // the same: an earlier one is missing
    };

    // ---- What has arrived
    virtual ActionAnswer mReceiveAction(const bcd::ACTION_DATA& action, std::uint64_t senderId) = 0;
    enum class BoardAnswer {
        Accepted,
        Stale,   // its action is over, or another's
        NotYet,  // waits: the battle has not come to its moment
    };
    // On the host: whether this board is the sender's to tell.
    virtual BoardAnswer checkBoard(const bcd::SYNC_DATA& board, std::uint64_t senderId) const = 0;
    // One that counts was applied.
    virtual BoardAnswer mReceiveSyncData(const BattleCommunicationData& record) = 0;
    virtual void mReceiveQuestResult(const bcd::QUEST_RESULT& result) = 0;
    virtual void mReceiveContinued(const bcd::CONTINUED& decision) = 0;
    virtual void mReceiveLostConnectionMember(const std::string& userCode) = 0;
    virtual void mReceiveEmergencyBailout(const std::string& userCode) = 0;
    virtual void onReceiveWeeahMessage(const std::string& senderCode, std::uint32_t cheerId) = 0;
    virtual void onHostLeft() = 0;
    // On the host.
    virtual void onGuestLeft(const std::string& userCode) = 0;

    // ---- What has not. Asked in every frame of the wait; false when nothing was sent.
    virtual bool mSendRequestSyncData(std::uint32_t lastSyncId) = 0;
    virtual void mSendRequestQuestResult() = 0;
    virtual void mSendRequestContinued() = 0;
    virtual bool isWaitingForContinue() const = 0;
    virtual bool isWaitingForQuestResult() const = 0;

    // ---- Members who are gone, and the end
    virtual bool hasUnitOwnedBy(const std::string& userCode) const = 0;
    virtual void mSendLostConnectionMember(const std::string& userCode) = 0;
    // The host leaves the session.
    virtual void takeOverAllUnits() = 0;
    virtual void mChangeStepMemberLostConnection() = 0;
    virtual void mChangeStepMultiFatalErrorOccurred() = 0;

protected:
    ~SyncBattleListener() = default;
};
