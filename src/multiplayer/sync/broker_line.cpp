#include "multiplayer/sync/broker_line.h"

#include <atomic>

#include "framework/core/net/mqtt_service.h"
#include "framework/core/util/time_helper.h"
#include "multiplayer/sync/sync_results.h"

using namespace tamselBase;
using Net::MQTT::MQTTService;

namespace {

constexpr unsigned kAttempts = 10;
constexpr unsigned kPauseBetweenAttempts = 6000;  // ms
constexpr unsigned kSubscriptionQos = 1;
constexpr std::size_t kTopicsOfAMember = 3;

// The service's loop runs while there is one.
std::atomic<int> openLines = 0;

}  // namespace

int BrokerLine::open() {
    const MultiSessionParams& room = settings_.room;
    Net::HKURL url;
    url.parse(("mqtt://" + room.host).c_str());
    connection_ = std::make_unique<Connection>(url);
    connection_->userName = room.user;
    connection_->password = room.connection_password;
    connection_->useCredentials = true;
    connection_->keepAlive = static_cast<std::uint16_t>(room.keep_alive);
    connection_->maximumReconnectAttempts = kAttempts;
    connection_->retryInterval = kPauseBetweenAttempts;
    connection_->listener = this;

    ++openLines;
    MQTTService::initialize();
    MQTTService& service = *MQTTService::m_kInstance;
    const bool asked =
        succeeded(service.start()) && succeeded(service.connectInternal(connection_.get(), nullptr));
    return asked ? 0 : SyncResults::kLineError;
}

bool BrokerLine::isReady() const {
    const std::lock_guard lock(mutex_);
    return subscribed_.size() == kTopicsOfAMember && connection_->isConnected();
}

std::optional<double> BrokerLine::connectedAt() const {
    const std::lock_guard lock(mutex_);
    return connectedAt_;
}

void BrokerLine::send(const std::string& topic, std::span<const std::uint8_t> payload, unsigned qos,
                      bool retain) {
    // Held while the message is handed over, so that its confirmation can't come before its number is known.
    std::unique_lock lock(mutex_);
    for (unsigned attempt = 0; attempt < kAttempts; ++attempt) {
        int mid = 0;
        if (succeeded(connection_->publish(topic.c_str(), qos, retain, payload.data(),
                                           static_cast<unsigned>(payload.size()), &mid))) {
            unconfirmedMid_ = mid;
            return;
        }
        if (changed_.wait_for(lock, std::chrono::milliseconds(kPauseBetweenAttempts),
                              [&] { return stopped_; }))
            return;
    }
    lock.unlock();
    connection_->reconnect();
}

bool BrokerLine::isConfirmed() const {
    const std::lock_guard lock(mutex_);
    return !unconfirmedMid_;
}

void BrokerLine::awaitConfirmation(Deadline deadline) {
    std::unique_lock lock(mutex_);
    changed_.wait_until(lock, deadline, [&] { return !unconfirmedMid_; });
}

void BrokerLine::stopTrying() {
    const std::lock_guard lock(mutex_);
    stopped_ = true;
    changed_.notify_all();
}

void BrokerLine::close(Deadline deadline) {
    if (!connection_) return;
    stopTrying();
    {
        std::unique_lock lock(mutex_);
        for (const std::string& topic : subscribed_) connection_->unsubscribe(topic.c_str());
        changed_.wait_until(lock, deadline,
                            [&] { return subscribed_.empty() || !connection_->isConnected(); });
    }
    MQTTService::m_kInstance->requestDisconnectOperation(connection_.get(), true);
    subscribed_.clear();
    connection_.reset();
    if (--openLines == 0) MQTTService::stopService();
}

// ---- On the MQTT service's thread

std::set<std::string> BrokerLine::wantedTopics() const {
    using enum bcd::SYNC_DESTINATION;
    return {settings_.topicOf(All), settings_.topicOf(Member),
            settings_.topicOf(settings_.isHost ? Host : Guest)};
}

void BrokerLine::onMqttEventConnected(Connection* connection) {
    {
        const std::lock_guard lock(mutex_);
        connectedAt_ = util::QVTimeHelper::getMilliTimeAsDouble();
        subscribed_.clear();
        unconfirmedMid_.reset();
        changed_.notify_all();
        if (stopped_) return;
    }
    for (const std::string& topic : wantedTopics())
        if (failed(connection->subscribe(topic.c_str(), kSubscriptionQos)))
            return listener_.onSubscriptionRefused();
}

void BrokerLine::onMqttEventDisconnect(Connection* connection) {
    const std::lock_guard lock(mutex_);
    if (!stopped_) connection->reconnect();
}

void BrokerLine::onMqttEventPublish(Connection*, int mid) {
    const std::lock_guard lock(mutex_);
    if (unconfirmedMid_ == mid) unconfirmedMid_.reset();
    changed_.notify_all();
}

void BrokerLine::onMqttEventMessage(Connection*, const Net::MQTT::MQTTMessage* message) {
    listener_.onMessage(message->topic, message->payload.bytes());
}

void BrokerLine::onMqttEventSubscribe(Connection* connection, int mid, int, const int*) {
    const Net::MQTT::TopicState* const state = connection->getTopicStateByMessageId(mid);
    if (!state) return;
    if (!state->subscribed) return listener_.onSubscriptionRefused();
    const std::lock_guard lock(mutex_);
    subscribed_.insert(state->topic);
}

void BrokerLine::onMqttEventUnsubscribe(Connection* connection, int mid) {
    const Net::MQTT::TopicState* const state = connection->getTopicStateByMessageId(mid);
    if (!state) return;
    const std::lock_guard lock(mutex_);
    subscribed_.erase(state->topic);
    changed_.notify_all();
}
