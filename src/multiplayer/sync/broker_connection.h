// One member's connection to the room's broker, with the three topics that he listens to. The MQTT service
// brings a lost connection back; the line then subscribes again. Made, opened and closed by one thread.
#pragma once

#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <set>
#include <span>

#include "framework/core/net/mqtt_connection.h"
#include "framework/core/util/time_zipang.h"
#include "multiplayer/sync/sync_settings.h"

class BrokerConnection : private tamselBase::Net::MQTT::MQTTEventListener {
public:
    using Deadline = std::chrono::steady_clock::time_point;

    // Called on the MQTT service's thread.
    class Listener {
    public:
        virtual void onMessage(const std::string& topic, std::span<const std::uint8_t> payload) = 0;
        virtual void onSubscriptionRefused() = 0;

    protected:
        ~Listener() = default;
    };

    BrokerConnection(const SyncSettings& settings, Listener& listener)
        : settings(settings), listener(listener) {}
    ~BrokerConnection() override { close({}); }

    // Does not wait for the broker. 0 or kLineError.
    int open();
    // Connected, and all topics subscribed. Any thread.
    bool isReady() const;
    // In ms since it became so for the last time; before the first, since it was made.
    double timeSinceReady() const { return lastReady.elapsed(); }
    // For how long we had no line before the last connect, all breaks together, in ms.
    double getDisconnectedTime() const;

    // Tries for a minute, then asks for a new connection; the message is lost then. One thread at a time.
    void send(const std::string& topic, std::span<const std::uint8_t> payload, unsigned qos, bool retain);
    // The broker has all messages. Those of QoS 0, which it does not confirm, don't count.
    bool isConfirmed() const;
    void awaitConfirmation(Deadline deadline);
    // Now and from now on, send makes no second attempt.
    void cancelRetries();
    // The broker's answer to the unsubscribing tells that it has read all that went before.
    void close(Deadline deadline);

private:
    using Connection = tamselBase::Net::MQTT::MQTTConnection;

    std::set<std::string> wantedTopics() const;

    void onMqttEventConnected(Connection* caller) override;
    void onMqttEventDisconnect(Connection* caller) override;
    void onMqttEventPublish(Connection* caller, int mid) override;
    void onMqttEventMessage(Connection* caller, const tamselBase::Net::MQTT::MQTTMessage* message) override;
    void onMqttEventSubscribe(Connection* caller, int mid, int qosCount, const int* grantedQos) override;
    void onMqttEventUnsubscribe(Connection* caller, int mid) override;
    void onMqttEventSystem(Connection* caller, tamselBase::Net::MQTT::tagMQTT_EVENT_ID id, unsigned value,
                           const void* data) override;

    const SyncSettings& settings;
    Listener& listener;
    std::unique_ptr<Connection> connection;
    tamselBase::util::time_zipang sinceLost;  // or since the beginning
    tamselBase::util::time_zipang lastReady;  // the same

    mutable std::mutex mutex;  // guards all below
    std::condition_variable changed;
    double disconnectedTime = 0;  // ms
    std::set<std::string> subscribed;
    std::set<int> unconfirmed;  // message ids; a new connection sends these again
    bool stopped = false;
};
