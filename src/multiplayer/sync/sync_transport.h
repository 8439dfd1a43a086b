// The part of a session that other threads run. The command thread seals what the outbox packs, sends it and
// keeps a guest alive; the MQTT thread opens what arrives and files its records for the GL thread. No scene
// is called from here.
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>

#include "framework/core/data/qef_envelope.h"
#include "multiplayer/sync/broker_connection.h"
#include "multiplayer/sync/sync_outbox.h"

class SyncTransport : private BrokerConnection::Listener {
public:
    using Record = BattleCommunicationData;
    using Destination = bcd::SYNC_DESTINATION;

    struct Failure {
        int error = 0;   // one of SyncResults
        int detail = 0;  // what the envelope or the codec has answered
    };

    SyncTransport(const SyncSettings& settings, const std::atomic<bool>& keepAliveEnabled);
    ~SyncTransport() { stop(false); }

    // Makes the envelopes: 0 or kNoKey.
    int initializeLocals();
    // After that, asks for the line and starts the command thread: 0 or kLineError.
    int initializeContext();
    // Two seconds at most, whatever the broker does.
    void stop(bool flushFirst);

    bool isWaitingForBroker();

    // The oldest record that came on this topic.
    std::optional<Record> takeReceived(Destination destination);
    // Why a message could not be read, or a topic not be had. Told once.
    std::optional<Failure> takeFailure();
    // What comes from now on is not even read.
    void stopReceiving() { receiving = false; }

    SyncOutbox outbox;
    BrokerConnection line;  // opened and closed from here only

private:
    struct EnvelopeDeleter {
        void operator()(QEF_STREAM_T* envelope) const { QEF_delete(&envelope); }
    };
    using Envelope = std::unique_ptr<QEF_STREAM_T, EnvelopeDeleter>;

    bool hasUnsent() const { return sending || !outbox.isEmpty(); }
    void sendAllQueuedMessage(BrokerConnection::Deadline deadline);

    static void CummandQueueProc(void* self);
    void executeCummand();
    void keepAlive();
    void send(const SyncOutbox::Message& message);

    void onMessage(const std::string& topic, std::span<const std::uint8_t> payload) override;
    void onSubscriptionRefused() override;
    std::optional<Failure> read(Destination destination, std::span<const std::uint8_t> payload);
    void processRecieveData(Destination destination, Record record);
    void fail(Failure failure);

    const SyncSettings& settings;
    const std::atomic<bool>& keepAliveEnabled;

    Envelope sendEnvelope;                         // the command thread's
    tamselBase::util::time_zipang keepAliveTimer;  // the same
    std::mutex workerLock;                         // guards the three flags below
    std::condition_variable workerChanged;
    bool workerRunning = false, workerStopRequest = false;
    bool sending = false;  // messages have left the outbox, but not yet the device

    std::atomic<bool> receiving = true;
    Envelope receiveEnvelope;  // the MQTT thread's
    std::mutex queueLock;      // guards the two below
    bcd::ByDestination<std::deque<Record>> receiveQueues;
    std::optional<Failure> firstFailure;
};
