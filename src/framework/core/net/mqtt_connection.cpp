#include "framework/core/net/mqtt_connection.h"

#include <mosquitto.h>

#include <cerrno>
#include <cstring>
#include <utility>

#include "framework/core/net/mqtt_service.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Net::MQTT {

namespace {

constexpr int refusedQos = 128;  // what a broker grants when it refuses a subscription

bool isLoss(int reason, int systemError) {
    switch (reason) {
        case MOSQ_ERR_CONN_LOST:
        case MOSQ_ERR_CONN_REFUSED:  // the broker may take us a little later
        case MOSQ_ERR_KEEPALIVE:
            return true;
        case MOSQ_ERR_ERRNO:
            return systemError == ETIME || systemError == ETIMEDOUT;
        default:
            return false;
    }
}

}  // namespace

void MQTTMessage::sovietize(const void* message, unsigned size) {
    if (!message || size < sizeof(mosquitto_message)) return;
    const auto& record = *static_cast<const mosquitto_message*>(message);
    messageId = record.mid;
    qos = record.qos;
    retain = record.retain;
    topic = record.topic ? record.topic : "";
    payload.clear();
    if (record.payload && record.payloadlen > 0) payload.append(record.payload, record.payloadlen);
}

void MQTTConnection::ClientDeleter::operator()(mosquitto* client) const {
    mosquitto_destroy(client);
}

MQTTConnection::MQTTConnection(const HKURL& url) : m_url(url) {}

MQTTConnection::~MQTTConnection() {
    if (MQTTService::m_kInstance) MQTTService::m_kInstance->forget(this);
}

int MQTTConnection::subscribe(const char* topic, unsigned qos) {
    return isConnected() ? MQTTService::m_kInstance->subscribe(this, topic, qos) : resultFailed;
}

int MQTTConnection::unsubscribe(const char* topic) {
    return isConnected() ? MQTTService::m_kInstance->unsubscribe(this, topic) : resultFailed;
}

int MQTTConnection::publish(const char* topic, unsigned qos, bool retain, const std::uint8_t* payload,
                            unsigned length, int* mid) {
    if (!isConnected()) return resultFailed;
    return MQTTService::m_kInstance->publish(this, topic, qos, retain, payload, length, mid);
}

int MQTTConnection::publishString(const char* topic, unsigned qos, bool retain, const char* text, int* mid) {
    return publish(topic, qos, retain, reinterpret_cast<const std::uint8_t*>(text),
                   static_cast<unsigned>(std::strlen(text)), mid);
}

int MQTTConnection::willSet(const char* topic, unsigned qos, bool retain, const char* text) {
    return willSet(topic, qos, retain, reinterpret_cast<const std::uint8_t*>(text),
                   static_cast<unsigned>(std::strlen(text)));
}

int MQTTConnection::willSet(const char* topic, unsigned qos, bool retain, const std::uint8_t* payload,
                            unsigned length) {
    return MQTTService::m_kInstance->willSet(this, topic, qos, retain, payload, length);
}

int MQTTConnection::willClear() {
    return MQTTService::m_kInstance->willClear(this);
}

int MQTTConnection::reconnect() {
    return MQTTService::m_kInstance->reconnectInternal(this);
}

int MQTTConnection::disconnect() {
    return MQTTService::m_kInstance->requestDisconnectOperation(this, false);
}

void MQTTConnection::setInternalState(std::uint32_t state) {
    m_state = state;
    notifySystem(MQTT_EVENT_STATE, 0, state);
}

bool MQTTConnection::changeState(std::uint32_t state) {
    std::uint32_t current = m_state;
    do {
        if (current & MQTT_STATE_BIT_DISCONNECT) return false;
        if (current == state) return true;
    } while (!m_state.compare_exchange_weak(current, state));
    notifySystem(MQTT_EVENT_STATE, 0, state);
    return true;
}

TopicState* MQTTConnection::getTopicStateByName(const char* topic) {
    std::lock_guard lock(m_clientMutex);
    const auto* entry = m_topicsByName._find(topic);
    return entry ? entry->second.get() : nullptr;
}

TopicState* MQTTConnection::getTopicStateByMessageId(int mid) {
    std::lock_guard lock(m_clientMutex);
    const auto* entry = m_topicsByMessageId._find(mid);
    return entry ? entry->second : nullptr;
}

int MQTTConnection::registerTopicState(std::unique_ptr<TopicState>& state) {
    if (m_topicsByMessageId.containsKey(state->messageId)) return 0;
    m_topicsByMessageId._add(state->messageId, state.get());
    const std::string& topic = state->topic;
    m_topicsByName._add(topic, std::move(state));
    return 1;
}

void MQTTConnection::forgetTopics() {
    m_topicsByMessageId._clear();
    m_topicsByName._clear();
}

void MQTTConnection::dispose() {
    std::lock_guard lock(m_clientMutex);
    forgetTopics();
}

void MQTTConnection::service() {
    if (!isConnected() && !m_awaitingAcceptance) return;
    if (failed(MQTTService::m_kInstance->runLoop(this))) changeState(MQTT_STATE_CLOSED);
}

void MQTTConnection::deliverEvents() {
    std::vector<Event> events;
    {
        std::lock_guard lock(m_clientMutex);
        events.swap(m_events);
    }
    for (const Event& event : events) deliver(event);
}

void MQTTConnection::deliver(const Event& event) {
    switch (event.kind) {
        case Event::accepted:
            m_awaitingAcceptance = false;
            m_attemptsMade = 0;
            if (!changeState(MQTT_STATE_CONNECTED)) return;
            if (std::exchange(m_reconnecting, false)) notifySystem(MQTT_EVENT_RECONNECTED, 0);
            if (listener) listener->onMqttEventConnected(this);
            notifySystem(MQTT_EVENT_CONNECTED, 0);
            return;
        case Event::refused:
            // The first connect is no attempt of its own until the broker turns it down.
            if (m_attemptsMade == 0) m_attemptsMade = 1;
            notifySystem(MQTT_EVENT_CONNECT_FAILED, 0xFFFFFFFF);
            return;
        case Event::disconnected:
            if (!(m_state & MQTT_STATE_BIT_DISCONNECT)) {
                if (event.value == MOSQ_ERR_PROTOCOL) return;
                if (event.value == MOSQ_ERR_ERRNO && event.systemError == EINVAL) return;
                // The socket never came to be: the service tells that, or tries again.
                if (m_awaitingAcceptance && event.value == MOSQ_ERR_ERRNO) return;
                // The service brings it back; the listener hears of the new connection.
                if (isLoss(event.value, event.systemError) && mayReconnect()) return;
            }
            if (listener) listener->onMqttEventDisconnect(this);
            return;
        case Event::published:
            if (listener) listener->onMqttEventPublish(this, event.value);
            return;
        case Event::message:
            if (listener) listener->onMqttEventMessage(this, event.received.get());
            return;
        case Event::subscribed:
            if (TopicState* const topic = getTopicStateByMessageId(event.value))
                topic->subscribed = !event.grantedQos.empty() && event.grantedQos.front() != refusedQos;
            if (listener)
                listener->onMqttEventSubscribe(this, event.value, static_cast<int>(event.grantedQos.size()),
                                               event.grantedQos.data());
            return;
        case Event::unsubscribed:
            if (TopicState* const topic = getTopicStateByMessageId(event.value)) topic->subscribed = false;
            if (listener) listener->onMqttEventUnsubscribe(this, event.value);
            return;
    }
}

void MQTTConnection::notifySystem(tagMQTT_EVENT_ID id, unsigned value, std::uintptr_t data) {
    if (listener) listener->onMqttEventSystem(this, id, value, reinterpret_cast<const void*>(data));
}

}  // namespace tamselBase::Net::MQTT
