#include "multiplayer/sync/sync_outbox.h"

#include <algorithm>
#include <utility>

#include "multiplayer/records/record_codec.h"
#include "multiplayer/sync/sync_results.h"

using tamselBase::failed;

namespace {

constexpr double kMinRepeatInterval = 5;  // ms; repeats are only skipped above this interval
constexpr std::array kBatched{bcd::SYNC_DESTINATION::All, bcd::SYNC_DESTINATION::Host,
                              bcd::SYNC_DESTINATION::Guest};

}  // namespace

SyncOutbox::SyncOutbox(const SyncSettings& settings) : settings(settings) {
    // Messages to the host have no batch interval, so they are always due.
    for (const Destination destination : {Destination::All, Destination::Guest, Destination::Member}) {
        TopicParams& topic = topics[destination];
        topic.interval = settings.batchInterval;
        topic.repeatInterval = settings.repeatInterval;
        topic.maxCount = settings.batchSize;
    }
}

// ---- Accepting records

int SyncOutbox::publish(Record record, Destination destination, std::uint32_t flags) {
    const std::lock_guard lock(publishLock);
    return accept(std::move(record), destination, flags);
}

int SyncOutbox::accept(Record record, Destination destination, std::uint32_t flags) {
    if (stopping) return SyncResults::kStopping;
    const Kind kind = record.type();
    if (kind == Kind::NilPaunterException && !(flags & bcd::kAtOnce)) return 0;
    if (flags & bcd::kDroppable && shouldSkipRepeat(kind, destination)) return 0;

    repeatCount = 0;
    fillHeader(record, destination, flags);
    lastPublishTime[kind].restart();
    lastQueuedKind = kind;
    if (flags & bcd::kAwaitAck) {
        AckWait& wait = ackWaits[record.message_id];
        wait.copy = record;
        wait.sincePublished.restart();
    }
    sendQueues[destination].push_back(std::move(record));
    return 0;
}

// Returns true for every second record in a run of the same kind.
bool SyncOutbox::shouldSkipRepeat(Kind kind, Destination destination) {
    if (kind != lastQueuedKind || topics[destination].repeatInterval <= kMinRepeatInterval) return false;
    return repeatCount++ == 0;
}

void SyncOutbox::fillHeader(Record& record, Destination destination, std::uint32_t flags) {
    record.ack_requested = flags & bcd::kAtOnce ? 1 : 0;
    record.publish_flags = flags;
    record.destination = destination;
    record.reserved = 0;
    if (record.message_id == 0) record.message_id = nextSequenceNumber();
    if (record.sent_at == 0) record.sent_at = tamselBase::util::QVTimeHelper::getMilliTime();
    if (record.sender_id == 0 || record.common.sender_code.empty()) record.sender_id = settings.userId;
    if (record.common.sender_code.empty()) record.common.sender_code = settings.userCode;
}

bool SyncOutbox::isAllowPublish(Kind kind, double interval) const {
    const std::lock_guard lock(publishLock);
    const auto last = lastPublishTime.find(kind);
    return last == lastPublishTime.end() || last->second.elapsed() > interval;
}

bool SyncOutbox::mIsAllowPublish(Kind kind) const {
    const std::lock_guard lock(publishLock);
    if (kind != Kind::UNDEFINED && kind == lastQueuedKind) return false;
    const TopicParams& all = topics[Destination::All];
    return all.lastFlush.elapsed() > all.interval;
}

// ---- Packing records

std::vector<SyncOutbox::Message> SyncOutbox::takeMessages() {
    const std::lock_guard lock(publishLock);
    std::vector<Message> messages;
    for (const Destination destination : kBatched)
        if (!sendQueues[destination].empty()) executeSendCummand(destination, messages);
    if (stopping) sendDueBatches(messages);
    executeSendCummandNoqueue(messages);
    return messages;
}

void SyncOutbox::executeSendCummand(Destination destination, std::vector<Message>& messages) {
    TopicParams& topic = topics[destination];
    for (const Record& record : std::exchange(sendQueues[destination], {})) {
        if (record.empty()) continue;
        if (record.publish_flags & (bcd::kAtOnce | bcd::kRetained)) {
            send(destination, messages);
            topic.flushNow = true;
            topic.batch.retain = record.publish_flags & bcd::kRetained;
        }
        topic.batch.qos = std::max<unsigned>(topic.batch.qos, record.ack_requested);
        BCDSerializer_MP::serialize(record, topic.batch.records);
        ++topic.count;
    }
    sendDueBatches(messages);
}

// Sends the batches topic by topic, and stops at the first topic that isn't due yet, even if it is empty.
void SyncOutbox::sendDueBatches(std::vector<Message>& messages) {
    for (const Destination destination : kBatched) {
        const TopicParams& topic = topics[destination];
        const bool mayWait = topic.interval > 0 && topic.lastFlush.elapsed() < topic.interval;
        if (mayWait && !topic.flushNow && topic.count < topic.maxCount && !stopping) return;
        send(destination, messages);
    }
}

void SyncOutbox::send(Destination destination, std::vector<Message>& messages) {
    TopicParams& topic = topics[destination];
    if (topic.count == 0) return;
    topic.batch.topic = settings.topicOf(destination);
    messages.push_back(std::exchange(topic.batch, {}));
    topic.count = 0;
    topic.flushNow = false;
    topic.lastFlush.restart();
}

// Sends each record for a single member as a separate message, without batching.
void SyncOutbox::executeSendCummandNoqueue(std::vector<Message>& messages) {
    if (sendQueues[Destination::Member].empty()) return;
    for (const Record& record : std::exchange(sendQueues[Destination::Member], {})) {
        Message message{.topic = settings.topicOfMember(record.targetCode),
                        .records = {},
                        .retain = (record.publish_flags & bcd::kRetained) != 0};
        if (record.targetCode.empty() || failed(BCDSerializer_MP::serialize(record, message.records)))
            continue;
        messages.push_back(std::move(message));
    }
}

// ---- Acknowledgements

void SyncOutbox::processWaitACK() {
    const std::lock_guard lock(publishLock);
    std::vector<Record> again;
    std::erase_if(ackWaits, [&](const auto& entry) {
        const auto& [copy, sincePublished] = entry.second;
        if (sincePublished.elapsed() <= settings.keepAliveInterval) return false;
        if (copy.publish_flags & bcd::kResend) again.push_back(copy);
        return true;
    });
    for (Record& record : again) {
        ++record.resend_count;
        record.sent_at = 0;
        accept(record, record.destination, record.publish_flags);
    }
}

void SyncOutbox::removeWaitACK(const Record& received) {
    const std::lock_guard lock(publishLock);
    ackWaits.erase(received.type() == Kind::ACK ? received.as<bcd::ACK>().message_id : received.message_id);
}

// ---- The end

void SyncOutbox::close() {
    const std::lock_guard lock(publishLock);
    stopping = true;
}

bool SyncOutbox::isEmpty() const {
    const std::lock_guard lock(publishLock);
    return std::ranges::all_of(bcd::kDestinations, [&](Destination destination) {
        return sendQueues[destination].empty() && (topics[destination].count == 0 || !stopping);
    });
}
