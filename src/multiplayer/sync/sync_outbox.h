// Records on their way out: numbered, thinned, packed into one message for each topic, and kept until they
// are acknowledged. Knows no network and never waits for one. Any thread.
#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "framework/core/util/time_zipang.h"
#include "framework/core/util/variable_buffer.h"
#include "multiplayer/sync/sync_settings.h"

class SyncOutbox {
public:
    using Record = BattleCommunicationData;
    using Destination = bcd::SYNC_DESTINATION;
    using Kind = bcd::DataType::TYPE;

    struct Message {
        std::string topic;
        tamselBase::util::VariableBuffer records;
        unsigned qos = 0;
        bool retain = false;
    };

    explicit SyncOutbox(const SyncSettings& settings);

    // 0, or kStopping. A record for one member goes to its targetCode.
    int publish(Record record, Destination destination, std::uint32_t flags);
    // Records and the host's sync data are counted together.
    std::uint32_t nextSequenceNumber() { return ++sequenceCounter; }

    // No record of this kind was taken within the last `interval` ms.
    bool isAllowPublish(Kind kind, double interval) const;
    // The last record was of another kind, and the batch to all may leave.
    bool mIsAllowPublish(Kind kind) const;

    // One send pass for each destination with new records. A batch that is held back has no timer: it leaves
    // with a later pass.
    std::vector<Message> takeMessages();

    // Ends the waits that are older than the keep-alive interval, and publishes again what asked for that.
    void processWaitACK();
    // Whatever comes back with a record's number ends the wait for it: an ACK, a reply, its own echo.
    void removeWaitACK(const Record& received);

    // Takes no more records and holds nothing back.
    void close();
    // The next takeMessages has nothing to do.
    bool isEmpty() const;

private:
    struct TopicParams {
        Message batch;
        int count = 0;
        bool flushNow = false;
        tamselBase::util::time_zipang lastFlush;
        double interval = 0, repeatInterval = 0;  // ms
        int maxCount = 1;
    };

    struct AckWait {
        Record copy;
        tamselBase::util::time_zipang sincePublished;
    };

    int accept(Record record, Destination destination, std::uint32_t flags);
    bool shouldSkipRepeat(Kind kind, Destination destination);
    void fillHeader(Record& record, Destination destination, std::uint32_t flags);
    void executeSendCummand(Destination destination, std::vector<Message>& messages);
    void executeSendCummandNoqueue(std::vector<Message>& messages);
    void sendDueBatches(std::vector<Message>& messages);
    void send(Destination destination, std::vector<Message>& messages);

    const SyncSettings& settings;
    std::atomic<std::uint32_t> sequenceCounter = 0;

    mutable std::mutex publishLock;  // guards all below
    bool stopping = false;
    bcd::ByDestination<std::deque<Record>> sendQueues;
    bcd::ByDestination<TopicParams> topics;
    Kind lastQueuedKind = Kind::UNDEFINED;
    int repeatCount = 0;  // repeats of it that were dropped in a row
    std::map<Kind, tamselBase::util::time_zipang> lastPublishTime;
    std::map<std::uint32_t, AckWait> ackWaits;  // by number
};
