#include "multiplayer/sync/sync_transport.h"

#include <pthread.h>

#include <utility>

#include "framework/core/threading/artillery.h"
#include "multiplayer/records/record_codec.h"
#include "multiplayer/sync/sync_results.h"

using namespace std::chrono_literals;
using namespace tamselBase;

namespace {

constexpr std::size_t kLongestKey = 38;
constexpr std::uint8_t kEnvelopeMark[] = {0x1F, 0x8B};

// By the real clock, as the network is.
constexpr auto kPassInterval = 1ms;
constexpr auto kPassIntervalWithoutLine = 100ms;
constexpr auto kLongestFlush = 1000ms;
constexpr auto kLongestStop = 1700ms;  // with the flush; disconnecting comes on top

}  // namespace

SyncTransport::SyncTransport(const SyncSettings& settings, const std::atomic<bool>& keepAliveEnabled)
    : settings_(settings), keepAliveEnabled_(keepAliveEnabled), outbox_(settings), line_(settings, *this) {}

int SyncTransport::initializeLocals() {
    const std::string text = settings_.room.cipher_key.substr(0, kLongestKey);
    const Data::QV159::TamselKey key(text.data(), static_cast<std::uint32_t>(text.size()));
    if (!key.context) return SyncResults::kNoKey;
    for (Envelope* const owner : {&sendEnvelope_, &receiveEnvelope_}) {
        QEF_STREAM_T* envelope = nullptr;
        if (failed(QEF_new(&envelope, key.context))) return SyncResults::kNoKey;
        owner->reset(envelope);
    }
    return 0;
}

int SyncTransport::initializeContext() {
    if (const int result = line_.open(); failed(result)) return result;
    keepAliveTimer_.restart();
    const std::lock_guard lock(workerLock_);
    workerRunning_ = succeeded(Threading::Artillery::init()->runImmediate_f(this, CummandQueueProc));
    return workerRunning_ ? 0 : SyncResults::kLineError;
}

void SyncTransport::stop(bool flushFirst) {
    const auto began = std::chrono::steady_clock::now();
    if (outbox_.close() && flushFirst) sendAllQueuedMessage(began + kLongestFlush);
    line_.stopTrying();
    {
        std::unique_lock lock(workerLock_);
        workerStopRequest_ = true;
        workerChanged_.notify_all();
        workerChanged_.wait(lock, [&] { return !workerRunning_; });
    }
    line_.close(began + kLongestStop);
    const std::lock_guard lock(queueLock_);
    receiveQueues_ = {};
}

void SyncTransport::sendAllQueuedMessage(BrokerLine::Deadline deadline) {
    std::unique_lock lock(workerLock_);
    workerChanged_.notify_all();
    workerChanged_.wait_until(lock, deadline, [&] { return !line_.isReady() || !hasUnsent(); });
    lock.unlock();
    if (line_.isReady()) line_.awaitConfirmation(deadline);
}

// ---- The command thread

void SyncTransport::CummandQueueProc(void* self) {
    pthread_setname_np(pthread_self(), "mqtt commands");
    static_cast<SyncTransport*>(self)->executeCummand();
}

void SyncTransport::executeCummand() {
    std::unique_lock lock(workerLock_);
    while (!workerStopRequest_) {
        const bool ready = line_.isReady();
        if (ready) {
            sending_ = true;
            lock.unlock();
            keepAlive();
            for (const SyncOutbox::Message& message : outbox_.takeMessages()) send(message);
            lock.lock();
            sending_ = false;
        }
        workerChanged_.notify_all();
        if (!workerStopRequest_)
            workerChanged_.wait_for(lock, ready ? kPassInterval : kPassIntervalWithoutLine);
    }
    workerRunning_ = false;
    workerChanged_.notify_all();
}

void SyncTransport::keepAlive() {
    if (!keepAliveEnabled_ || keepAliveTimer_.elapsed() <= settings_.keepAliveInterval) return;
    keepAliveTimer_.restart();
    if (!settings_.isHost)
        outbox_.publish(Record{bcd::KEEP_ALIVE{settings_.userId}}, Destination::Host, bcd::kAtOnce);
    outbox_.processWaitACK();
}

void SyncTransport::send(const SyncOutbox::Message& message) {
    QEF_STREAM_T& envelope = *sendEnvelope_;
    const auto length = static_cast<std::uint32_t>(message.records.size());
    if (const int result = envelope.encode(&envelope, message.records.data(), length); failed(result))
        return fail({.error = SyncResults::kEnvelopeError, .detail = result});
    line_.send(message.topic, envelope.output.bytes(), message.qos, message.retain);
}

// ---- The MQTT thread

void SyncTransport::onMessage(const std::string& topic, std::span<const std::uint8_t> payload) {
    if (!receiving_) return;
    if (const std::optional<Failure> failure = read(settings_.topicToDestination(topic), payload))
        fail(*failure);
}

void SyncTransport::onSubscriptionRefused() {
    fail({.error = SyncResults::kLineError});
}

std::optional<SyncTransport::Failure> SyncTransport::read(Destination destination,
                                                          std::span<const std::uint8_t> payload) {
    if (payload.size() < sizeof kEnvelopeMark ||
        !std::equal(kEnvelopeMark, std::end(kEnvelopeMark), payload.begin()))
        return Failure{.error = SyncResults::kNoEnvelope};
    QEF_STREAM_T& envelope = *receiveEnvelope_;
    const int opened =
        payload.size() > bcd::kLargestMessage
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
    // Before own records are dropped: nobody acknowledges the start of a move, its echo ends the wait.
    outbox_.removeWaitACK(record);
    if (record.sender_id == settings_.userId || (settings_.isHost && record.sender_id == 0)) return;
    if (destination == Destination::Unknown) return;
    record.destination = destination;

    const std::lock_guard lock(queueLock_);
    std::deque<Record>& queue = receiveQueues_[destination];
    const bool behind = std::cmp_greater(queue.size(), settings_.receiveLimit);
    if (!(behind && record.publish_flags & bcd::kDroppable)) queue.push_back(std::move(record));
}

void SyncTransport::fail(Failure failure) {
    const std::lock_guard lock(queueLock_);
    if (!failure_) failure_ = failure;
}

// ---- The GL thread

bool SyncTransport::isWaitingForBroker() {
    const std::lock_guard lock(workerLock_);
    return !line_.isReady() || hasUnsent() || !line_.isConfirmed();
}

std::optional<SyncTransport::Record> SyncTransport::takeReceived(Destination destination) {
    const std::lock_guard lock(queueLock_);
    std::deque<Record>& queue = receiveQueues_[destination];
    if (queue.empty()) return std::nullopt;
    Record record = std::move(queue.front());
    queue.pop_front();
    return record;
}

std::optional<SyncTransport::Failure> SyncTransport::takeFailure() {
    const std::lock_guard lock(queueLock_);
    return std::exchange(failure_, std::nullopt);
}
