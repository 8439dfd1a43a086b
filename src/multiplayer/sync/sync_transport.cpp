#include "multiplayer/sync/sync_transport.h"

#include <pthread.h>

#include <utility>

#include "framework/core/threading/artillery.h"
#include "multiplayer/records/record_codec.h"
#include "multiplayer/sync/sync_results.h"

using namespace std::chrono_literals;
using namespace tamselBase;

namespace {

constexpr std::size_t kMaxKeyLength = 38;
constexpr std::uint8_t kEnvelopeMark[] = {0x1F, 0x8B};

// Use real time, not game time, because the network runs in real time.
constexpr auto kLoopInterval = 1ms;
constexpr auto kLoopIntervalWhileOffline = 100ms;
constexpr auto kMaxFlushTime = 1000ms;
constexpr auto kMaxStopTime = 1700ms;  // includes the flush, but not the time to disconnect

}  // namespace

SyncTransport::SyncTransport(const SyncSettings& settings, const std::atomic<bool>& keepAliveEnabled)
    : outbox(settings), line(settings, *this), settings(settings), keepAliveEnabled(keepAliveEnabled) {}

int SyncTransport::initializeLocals() {
    const std::string text = settings.room.cipher_key.substr(0, kMaxKeyLength);
    const Data::QV159::TamselKey key(text.data(), static_cast<std::uint32_t>(text.size()));
    if (!key.context) return SyncResults::kNoKey;
    for (Envelope* const owner : {&sendEnvelope, &receiveEnvelope}) {
        QEF_STREAM_T* envelope = nullptr;
        if (failed(QEF_new(&envelope, key.context))) return SyncResults::kNoKey;
        owner->reset(envelope);
    }
    return 0;
}

int SyncTransport::initializeContext() {
    if (const int result = line.open(); failed(result)) return result;
    keepAliveTimer.restart();
    const std::lock_guard lock(workerLock);
    workerRunning = succeeded(Threading::Artillery::init()->runImmediate_f(this, CummandQueueProc));
    return workerRunning ? 0 : SyncResults::kConnectionError;
}

void SyncTransport::stop(bool flushFirst) {
    const auto began = std::chrono::steady_clock::now();
    outbox.close();
    if (flushFirst) sendAllQueuedMessage(began + kMaxFlushTime);
    line.cancelRetries();
    {
        std::unique_lock lock(workerLock);
        workerStopRequest = true;
        workerChanged.notify_all();
        workerChanged.wait(lock, [&] { return !workerRunning; });
    }
    line.close(began + kMaxStopTime);
    const std::lock_guard lock(queueLock);
    receiveQueues = {};
}

void SyncTransport::sendAllQueuedMessage(BrokerConnection::Deadline deadline) {
    std::unique_lock lock(workerLock);
    workerChanged.notify_all();
    workerChanged.wait_until(lock, deadline, [&] { return !line.isReady() || !hasUnsent(); });
    lock.unlock();
    if (line.isReady()) line.awaitConfirmation(deadline);
}

// ---- The command thread

void SyncTransport::CummandQueueProc(void* self) {
    pthread_setname_np(pthread_self(), "mqtt commands");
    static_cast<SyncTransport*>(self)->executeCummand();
}

void SyncTransport::executeCummand() {
    std::unique_lock lock(workerLock);
    while (!workerStopRequest) {
        const bool ready = line.isReady();
        if (ready) {
            sending = true;
            lock.unlock();
            keepAlive();
            for (const SyncOutbox::Message& message : outbox.takeMessages()) send(message);
            lock.lock();
            sending = false;
        }
        workerChanged.notify_all();
        if (!workerStopRequest)
            workerChanged.wait_for(lock, ready ? kLoopInterval : kLoopIntervalWhileOffline);
    }
    workerRunning = false;
    workerChanged.notify_all();
}

void SyncTransport::keepAlive() {
    if (!keepAliveEnabled || keepAliveTimer.elapsed() <= settings.keepAliveInterval) return;
    keepAliveTimer.restart();
    if (!settings.isHost)
        outbox.publish(Record{bcd::KEEP_ALIVE{settings.userId}}, Destination::Host, bcd::kAtOnce);
    outbox.processWaitACK();
}

void SyncTransport::send(const SyncOutbox::Message& message) {
    QEF_STREAM_T& envelope = *sendEnvelope;
    const auto length = static_cast<std::uint32_t>(message.records.size());
    if (const int result = envelope.encode(&envelope, message.records.data(), length); failed(result))
        return fail({.error = SyncResults::kEnvelopeError, .detail = result});
    line.send(message.topic, envelope.output.bytes(), message.qos, message.retain);
}

// ---- The MQTT thread

void SyncTransport::onMessage(const std::string& topic, std::span<const std::uint8_t> payload) {
    if (!receiving) return;
    if (const std::optional<Failure> failure = read(settings.topicToDestination(topic), payload))
        fail(*failure);
}

void SyncTransport::onSubscriptionRefused() {
    fail({.error = SyncResults::kConnectionError});
}

std::optional<SyncTransport::Failure> SyncTransport::read(Destination destination,
                                                          std::span<const std::uint8_t> payload) {
    if (payload.size() < sizeof kEnvelopeMark ||
        !std::equal(kEnvelopeMark, std::end(kEnvelopeMark), payload.begin()))
        return Failure{.error = SyncResults::kNoEnvelope};
    QEF_STREAM_T& envelope = *receiveEnvelope;
    const int opened =
        payload.size() > bcd::kMaxMessageSize
            ? QEF_ERROR_INVALID_DATA_LENGTH
            : envelope.decode(&envelope, payload.data(), static_cast<std::uint32_t>(payload.size()));
    if (failed(opened)) return Failure{.error = SyncResults::kEnvelopeError, .detail = opened};

    BCDDeserializer_MP records(envelope.output.bytes());
    do {
        Record record;
        if (const int result = records.deserialize(record); failed(result))
            return Failure{.error = SyncResults::kRecordError, .detail = result};
        processRecieveData(destination, std::move(record));
    } while (records.hasNext());
    return std::nullopt;
}

void SyncTransport::processRecieveData(Destination destination, Record record) {
    // Call this before dropping our own records. The record that starts a move is only acknowledged by its
    // own echo from the broker.
    outbox.removeWaitACK(record);
    if (record.sender_id == settings.userId || (settings.isHost && record.sender_id == 0)) return;
    if (destination == Destination::Unknown) return;
    record.destination = destination;

    const std::lock_guard lock(queueLock);
    std::deque<Record>& queue = receiveQueues[destination];
    const bool behind = std::cmp_greater(queue.size(), settings.receiveLimit);
    if (!(behind && record.publish_flags & bcd::kDroppable)) queue.push_back(std::move(record));
}

void SyncTransport::fail(Failure failure) {
    const std::lock_guard lock(queueLock);
    if (!firstFailure) firstFailure = failure;
}

// ---- The GL thread

bool SyncTransport::isWaitingForBroker() {
    const std::lock_guard lock(workerLock);
    return !line.isReady() || hasUnsent() || !line.isConfirmed();
}

std::optional<SyncTransport::Record> SyncTransport::takeReceived(Destination destination) {
    const std::lock_guard lock(queueLock);
    std::deque<Record>& queue = receiveQueues[destination];
    if (queue.empty()) return std::nullopt;
    Record record = std::move(queue.front());
    queue.pop_front();
    return record;
}

std::optional<SyncTransport::Failure> SyncTransport::takeFailure() {
    const std::lock_guard lock(queueLock);
    return std::exchange(firstFailure, std::nullopt);
}
