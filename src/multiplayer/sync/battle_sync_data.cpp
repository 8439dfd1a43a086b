// The session's life, and what it sends.
#include "multiplayer/sync/battle_sync_data.h"

#include <algorithm>

#include "client/base/game_data.h"
#include "multiplayer/sync/sync_transport.h"

using namespace tamselBase;

BattleSyncData* BattleSyncData::spInstance = nullptr;

int BattleSyncData::mStart(BattleSyncData** out, SyncLoaderListener* deckScene, bool isHost) {
    if (!out) return kNoSuchThing;
    *out = nullptr;

    static std::unique_ptr<BattleSyncData> session;
    session.reset();  // one that still runs lets go of the broker first
    session = std::make_unique<BattleSyncData>(MultiRoomDataManager::getInstance()->params,
                                               GameData::getInstance()->getUserIdText(), isHost);
    if (failed(session->start(deckScene))) session.reset();
    *out = spInstance = session.get();
    return session ? kResultOk : kResultFailed;
}

int BattleSyncData::mStart(BattleSyncData** out, SyncBattleListener* battleScene) {
    if (!out) return kNoSuchThing;
    *out = spInstance;
    if (!spInstance) return kNoSuchThing;
    spInstance->bind(battleScene);
    return kResultOk;
}

BattleSyncData::BattleSyncData(const MultiSessionParams& room, const std::string& userCode, bool isHost)
    : isHost(isHost),
      settings_(std::make_unique<SyncSettings>(room, userCode, isHost)),
      transport_(std::make_unique<SyncTransport>(*settings_, keepAliveEnabled)) {}

BattleSyncData::~BattleSyncData() {
    if (spInstance == this) spInstance = nullptr;
}

int BattleSyncData::start(SyncLoaderListener* deckScene) {
    deckScene_ = deckScene;
    if (isHost && deckScene) {
        startJson_ = deckScene->getStartJson();
        members_ = membersOf(startJson_);
    }
    lastKeepAliveAck_ = util::QVTimeHelper::getMilliTimeAsDouble();
    lastError = transport_->initializeLocals();
    if (succeeded(lastError)) lastError = transport_->initializeContext();
    if (failed(lastError)) mStop(false);
    return lastError;
}

void BattleSyncData::bind(SyncBattleListener* battleScene) {
    deckScene_ = nullptr;
    battleScene_ = battleScene;
}

void BattleSyncData::unbind(const SyncLoaderListener* deckScene) {
    if (deckScene_ == deckScene) deckScene_ = nullptr;
}

void BattleSyncData::unbind(const SyncBattleListener* battleScene) {
    if (battleScene_ == battleScene) battleScene_ = nullptr;
}

void BattleSyncData::mStop(bool flushFirst) {
    if (std::exchange(stopped_, true)) return;
    transport_->stop(flushFirst);
    sentActions_.clear();
    sentSyncData_.clear();
    syncHistory_.clear();
    receivedActions_.clear();
    receivedSyncData_.clear();
}

bool BattleSyncData::isReady() const {
    return transport_->line().isReady();
}

bool BattleSyncData::isWaitingForBroker() const {
    return !stopped_ && transport_->isWaitingForBroker();
}

// ---- Who is there

std::vector<BattleSyncData::ClientParams> BattleSyncData::membersOf(const std::string& startJson) {
    const JSON::Document document = JSON::parse(startJson);
    std::vector<ClientParams> members;
    for (const JSON::Value member : JSON::elements(document, "members")) {
        const std::string code = JSON::getString(member, "code");
        const std::uint64_t id = CALC_USER_HASH(code);
        if (std::ranges::find(members, id, &ClientParams::userId) != members.end()) continue;
        members.push_back(
            {.userId = id, .userCode = code, .lastKeepAlive = util::QVTimeHelper::getMilliTimeAsDouble()});
    }
    return members;
}

BattleSyncData::ClientParams* BattleSyncData::findMember(std::uint64_t userId) {
    const auto member = std::ranges::find(members_, userId, &ClientParams::userId);
    return member == members_.end() ? nullptr : &*member;
}

std::uint64_t BattleSyncData::hostId() const {
    return members_.empty() ? 0 : members_.front().userId;
}

// ---- Sending

int BattleSyncData::publish(Record record, Destination destination, std::uint32_t flags) {
    if (stopped_) return kStopping;
    if (destination == Destination::Unknown) return kNoSuchThing;
    if (destination == Destination::Member) {
        const ClientParams* const member = findMember(record.targetId);
        if (!member) return kNoSuchThing;
        record.targetCode = member->userCode;
    }
    return transport_->outbox().publish(std::move(record), destination, flags);
}

int BattleSyncData::publishTo(std::uint64_t userId, Record record, std::uint32_t flags) {
    record.targetId = userId;
    return publish(std::move(record), Destination::Member, flags);
}

int BattleSyncData::mPublish(Record record, std::uint32_t flags, bool atOnce) {
    return publish(std::move(record), Destination::All, atOnce ? flags | bcd::kAtOnce : flags);
}

bool BattleSyncData::isAllowPublish(Kind kind, std::uint32_t flags) const {
    return flags & (bcd::kAtOnce | bcd::kRetained) ||
           transport_->outbox().isAllowPublish(kind, settings_->batchInterval);
}

bool BattleSyncData::mIsAllowPublish(std::uint32_t flags, Kind kind) const {
    return flags & bcd::kAtOnce || transport_->outbox().mIsAllowPublish(kind);
}

int BattleSyncData::sendWeeahMessage(std::uint32_t cheerId) {
    return publish(Record{bcd::WEEAH_MESSAGE{cheerId}}, Destination::All, bcd::kAtOnce);
}

void BattleSyncData::sendACKtoHost(const Record& arrived, std::uint32_t value) {
    if (isHost) return;
    publish(Record{bcd::ACK{arrived.type(), arrived.message_id, value}}, Destination::Host, bcd::kAtOnce);
}

void BattleSyncData::sendACKtoUser(const Record& arrived, std::uint32_t value) {
    publishTo(arrived.sender_id, Record{bcd::ACK{arrived.type(), arrived.message_id, value}}, bcd::kAtOnce);
}
