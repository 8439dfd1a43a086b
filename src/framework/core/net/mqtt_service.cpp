#include "framework/core/net/mqtt_service.h"

#include <mosquitto.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/data/uuid.h"
#include "framework/core/platform/result.h"
#include "framework/core/threading/artillery.h"

namespace tamselBase::Net::MQTT {

using namespace std::chrono_literals;

namespace {

constexpr auto pollInterval = 1ms;
constexpr auto idleInterval = 10ms;  // with no connection registered
constexpr std::size_t longestClientId = 1021;
constexpr std::uint16_t shortestKeepAlive = 5;  // seconds; the client library takes none below

int clientResult(int code) {
    return code == MOSQ_ERR_SUCCESS ? resultOk : resultCode(0x80000000u | code);
}

std::string makeClientId() {
    Data::tagUUID128 id;
    Data::QV_UUID::genI128(&id);
    char text[37];
    return Data::QV_UUID::toGuidString(text, sizeof text, &id);
}

}  // namespace

// The client library calls these while the connection's client mutex is held.
struct ClientCallbacks {
    using Event = MQTTConnection::Event;

    static void add(void* connection, Event event) {
        static_cast<MQTTConnection*>(connection)->m_events.push_back(std::move(event));
    }
    static void connected(mosquitto*, void* connection, int code) {
        add(connection, {.kind = code == 0 ? Event::accepted : Event::refused, .value = code});
    }
    static void disconnected(mosquitto*, void* connection, int reason) {
        add(connection, {.kind = Event::disconnected, .value = reason, .systemError = errno});
    }
    static void published(mosquitto*, void* connection, int mid) {
        add(connection, {.kind = Event::published, .value = mid});
    }
    static void message(mosquitto*, void* connection, const mosquitto_message* record) {
        auto copy = std::make_unique<MQTTMessage>();
        copy->sovietize(record, sizeof *record);
        add(connection, {.kind = Event::message, .received = std::move(copy)});
    }
    static void subscribed(mosquitto*, void* connection, int mid, int count, const int* qos) {
        add(connection, {.kind = Event::subscribed, .value = mid, .grantedQos = {qos, qos + count}});
    }
    static void unsubscribed(mosquitto*, void* connection, int mid) {
        add(connection, {.kind = Event::unsubscribed, .value = mid});
    }
    static void log(mosquitto*, void*, int, const char*) {}
};

class MQTTService::Turn {
public:
    Turn(MQTTService& service, MQTTConnection* connection) : m_service(service) {
        std::unique_lock lock(service.m_mutex);
        m_nested = service.m_driver == std::this_thread::get_id();
        if (m_nested) return;
        service.m_changed.wait(lock, [&] { return !service.m_driven; });
        service.m_driven = connection;
        service.m_driver = std::this_thread::get_id();
    }
    ~Turn() {
        if (m_nested) return;
        {
            std::lock_guard lock(m_service.m_mutex);
            m_service.m_driven = nullptr;
            m_service.m_driver = {};
        }
        m_service.m_changed.notify_all();
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    MQTTService& m_service;
    bool m_nested;  // a listener's call: its thread has the turn already
};

MQTTService* MQTTService::m_kInstance = nullptr;

void MQTTService::initialize() {
    if (m_kInstance) return;
    m_kInstance = new MQTTService;
    mosquitto_lib_init();
}

void MQTTService::startService() {
    if (m_kInstance) m_kInstance->start();
}

void MQTTService::stopService() {
    if (!m_kInstance) return;
    std::lock_guard lock(m_kInstance->m_mutex);
    if (m_kInstance->m_running) m_kInstance->m_stopRequested = true;
}

int MQTTService::start() {
    {
        std::lock_guard lock(m_mutex);
        m_stopRequested = false;  // a loop that has not ended yet goes on
        if (m_running) return resultOk;
        m_running = true;
    }
    const int result = Threading::Artillery::init()->runImmediate_f(this, mqttServiceLoop);
    if (succeeded(result)) return resultOk;
    std::lock_guard lock(m_mutex);
    m_running = false;
    return result;
}

bool MQTTService::isRunning() {
    std::lock_guard lock(m_mutex);
    return m_running;
}

int MQTTService::connectInternal(MQTTConnection* connection, const char* clientId) {
    waitUntilIdle(connection);
    if (!(connection->m_state & MQTT_STATE_BIT_IDLE)) return resultFailed;  // a listener can't wait
    const Turn turn(*this, connection);
    connection->m_clientId =
        clientId ? std::string(std::string_view(clientId).substr(0, longestClientId)) : makeClientId();
    connection->m_started = false;
    connection->m_attemptsMade = 0;
    std::lock_guard lock(m_mutex);
    if (!m_connections.contains(connection)) m_connections.addTail(connection);
    m_changed.notify_all();
    return resultOk;
}

void MQTTService::waitUntilIdle(MQTTConnection* connection) {
    std::unique_lock lock(m_mutex);
    if (m_driver == std::this_thread::get_id()) return;
    while (!(connection->m_state & MQTT_STATE_BIT_IDLE) || m_driven == connection) {
        const bool mine = !m_running && !m_driven && connection->m_state == MQTT_STATE_DISCONNECT_REQUESTED;
        if (!mine) {
            m_changed.wait_for(lock, pollInterval);
            continue;
        }
        // No loop runs that could close it.
        lock.unlock();
        {
            const Turn turn(*this, connection);
            if (connection->m_state == MQTT_STATE_DISCONNECT_REQUESTED) disconnectInternal(connection);
        }
        lock.lock();
    }
}

int MQTTService::requestDisconnectOperation(MQTTConnection* connection, bool wait) {
    {
        std::lock_guard lock(m_mutex);
        if (!m_connections.contains(connection)) return resultOk;
    }
    connection->changeState(MQTT_STATE_DISCONNECT_REQUESTED);
    if (wait) waitUntilIdle(connection);
    return resultOk;
}

int MQTTService::waitForDisconnect(MQTTConnection** connection) {
    if (connection && *connection && (*connection)->m_hasClient) waitUntilIdle(*connection);
    return resultOk;
}

int MQTTService::reconnectInternal(MQTTConnection* connection) {
    if (!connection->m_hasClient) return resultOk;
    if (!connection->isConnected()) return resultFailed;
    if (connection->mayReconnect()) connection->changeState(MQTT_STATE_LOST);
    return resultOk;
}

int MQTTService::subscribe(MQTTConnection* connection, const char* topic, unsigned qos) {
    std::lock_guard lock(connection->m_clientMutex);
    if (!connection->isConnected() || connection->m_topicsByName.containsKey(topic)) return resultFailed;
    auto state = std::make_unique<TopicState>(topic);
    const int code = mosquitto_subscribe(connection->m_client.get(), &state->messageId, topic, qos);
    if (code != MOSQ_ERR_SUCCESS) return clientResult(code);
    // The library counts its ids round: an equal one is of a request that was answered long ago.
    connection->m_topicsByMessageId._remove(state->messageId);
    connection->registerTopicState(state);
    return resultOk;
}

int MQTTService::unsubscribe(MQTTConnection* connection, const char* topic) {
    std::lock_guard lock(connection->m_clientMutex);
    const auto* entry = connection->m_topicsByName._find(topic);
    if (!entry) return resultOk;
    TopicState* const state = entry->second.get();
    if (const auto* request = connection->m_topicsByMessageId._find(state->messageId);
        request && request->second == state)
        connection->m_topicsByMessageId._remove(state->messageId);
    const int code = mosquitto_unsubscribe(connection->m_client.get(), &state->messageId, topic);
    if (code == MOSQ_ERR_SUCCESS) connection->m_topicsByMessageId._add(state->messageId, state);
    return clientResult(code);
}

int MQTTService::publish(MQTTConnection* connection, const char* topic, unsigned qos, bool retain,
                         const std::uint8_t* payload, unsigned length, int* mid) {
    std::lock_guard lock(connection->m_clientMutex);
    // Until the broker accepts a new session, what is left of the old one has to go first.
    if (!connection->isConnected()) return resultFailed;
    return clientResult(mosquitto_publish(connection->m_client.get(), mid, topic, static_cast<int>(length),
                                          payload, qos, retain));
}

int MQTTService::willSet(MQTTConnection* connection, const char* topic, unsigned qos, bool retain,
                         const std::uint8_t* payload, unsigned length) {
    std::lock_guard lock(connection->m_clientMutex);
    return clientResult(mosquitto_will_set(connection->m_client.get(), topic, static_cast<int>(length),
                                           payload, qos, retain));
}

int MQTTService::willClear(MQTTConnection* connection) {
    std::lock_guard lock(connection->m_clientMutex);
    return clientResult(mosquitto_will_clear(connection->m_client.get()));
}

void MQTTService::invokeThread(JNIEnv*, jobject, std::int64_t service) {
    mqttServiceLoop(reinterpret_cast<void*>(static_cast<std::intptr_t>(service)));
}

void MQTTService::mqttServiceLoop(void* self) {
    auto& service = *static_cast<MQTTService*>(self);
    std::vector<MQTTConnection*> connections;
    while (true) {
        {
            std::unique_lock lock(service.m_mutex);
            if (service.m_stopRequested) {
                service.m_running = service.m_stopRequested = false;
                return;
            }
            if (service.m_connections.empty()) {
                service.m_changed.wait_for(lock, idleInterval);
                continue;
            }
            connections.assign(service.m_connections.begin(), service.m_connections.end());
        }
        for (MQTTConnection* const connection : connections) {
            const Turn turn(service, connection);
            std::unique_lock lock(service.m_mutex);
            if (!service.m_connections.contains(connection)) continue;  // its owner was faster
            lock.unlock();
            service.drive(connection);
        }
        std::this_thread::sleep_for(pollInterval);
    }
}

void MQTTService::drive(MQTTConnection* connection) {
    if (connection->m_state == MQTT_STATE_DISCONNECT_REQUESTED) {
        disconnectInternal(connection);
    } else if (!connection->m_started) {
        connection->m_started = true;
        connectInternalEx(connection);
    } else if (connection->m_state == MQTT_STATE_LOST && !connection->m_awaitingAcceptance) {
        if (failed(retryInternal(connection)) && connection->m_state == MQTT_STATE_EXHAUSTED) {
            connection->notifySystem(MQTT_EVENT_ATTEMPTS_EXHAUSTED, 0xFFFFFFFF);
            disconnectInternal(connection);
        }
    } else {
        connection->service();
    }
}

int MQTTService::connectInternalEx(MQTTConnection* connection) {
    auto& c = *connection;
    c.m_awaitingAcceptance = c.m_reconnecting = false;
    c.m_nextAttempt.reset();
    // Neither this nor a reconnect waits for the socket: whoever disconnects would have to wait, too.
    int code = MOSQ_ERR_NOMEM;
    {
        std::lock_guard lock(c.m_clientMutex);
        c.forgetTopics();
        c.m_events.clear();
        c.m_client.reset(mosquitto_new(c.m_clientId.c_str(), c.cleanSession, connection));
        c.m_hasClient = c.m_client != nullptr;
        if (mosquitto* const client = c.m_client.get()) {
            mosquitto_connect_callback_set(client, ClientCallbacks::connected);
            mosquitto_disconnect_callback_set(client, ClientCallbacks::disconnected);
            mosquitto_publish_callback_set(client, ClientCallbacks::published);
            mosquitto_message_callback_set(client, ClientCallbacks::message);
            mosquitto_subscribe_callback_set(client, ClientCallbacks::subscribed);
            mosquitto_unsubscribe_callback_set(client, ClientCallbacks::unsubscribed);
            if (c.libraryLog) mosquitto_log_callback_set(client, ClientCallbacks::log);
            if (c.useCredentials) {
                const auto textOrNull = [](const std::string& text) {
                    return text.empty() ? nullptr : text.c_str();
                };
                mosquitto_username_pw_set(client, textOrNull(c.userName), textOrNull(c.password));
            }
            mosquitto_reconnect_delay_set(client, c.reconnectDelay, c.maximumReconnectDelay,
                                          c.exponentialBackOff);
            const int keepAlive = c.keepAlive ? std::max(c.keepAlive, shortestKeepAlive) : 0;
            code = mosquitto_connect_async(client, c.m_url.getHost(), c.m_url.getPort(), keepAlive);
        }
    }
    if (code != MOSQ_ERR_SUCCESS) {
        c.notifySystem(MQTT_EVENT_CONNECT_FAILED, 0xFFFFFFFF);
        return resultFailed;
    }
    c.m_awaitingAcceptance = true;
    return resultOk;
}

int MQTTService::runLoop(MQTTConnection* connection) {
    auto& c = *connection;
    if (c.m_state & MQTT_STATE_BIT_DISCONNECT) return resultOk;
    int code = MOSQ_ERR_SUCCESS;
    {
        std::lock_guard lock(c.m_clientMutex);
        code = mosquitto_loop(c.m_client.get(), 0, 1);
    }
    c.deliverEvents();
    if (code == MOSQ_ERR_SUCCESS || c.m_state & MQTT_STATE_BIT_DISCONNECT) return resultOk;

    c.m_awaitingAcceptance = false;
    c.dispose();                                        // the session's subscriptions are gone with it
    if (c.m_state == MQTT_STATE_LOST) return resultOk;  // or a listener has asked for a new connection
    const bool lost = code == MOSQ_ERR_NO_CONN || code == MOSQ_ERR_CONN_LOST ||
                      code == MOSQ_ERR_CONN_REFUSED || code == MOSQ_ERR_KEEPALIVE || code == MOSQ_ERR_ERRNO;
    if (!lost || !c.mayReconnect()) return clientResult(code);
    c.changeState(MQTT_STATE_LOST);
    return resultOk;
}

int MQTTService::retryInternal(MQTTConnection* connection) {
    auto& c = *connection;
    if (c.m_attemptsMade > c.maximumReconnectAttempts) {
        c.changeState(MQTT_STATE_EXHAUSTED);
        return resultFailed;
    }
    const auto now = std::chrono::steady_clock::now();
    if (c.m_attemptsMade > 0 && !c.m_nextAttempt) {
        c.notifySystem(MQTT_EVENT_RETRY, 0, c.m_attemptsMade);
        c.m_nextAttempt = now + std::chrono::milliseconds(c.retryInterval);
    }
    if (c.m_nextAttempt && now < *c.m_nextAttempt) return resultOk;
    c.m_nextAttempt.reset();
    ++c.m_attemptsMade;

    int code = MOSQ_ERR_SUCCESS;
    {
        std::lock_guard lock(c.m_clientMutex);
        c.forgetTopics();
        code = mosquitto_reconnect_async(c.m_client.get());
    }
    if (code != MOSQ_ERR_SUCCESS) return resultFailed;
    c.m_awaitingAcceptance = c.m_reconnecting = true;
    return resultOk;
}

void MQTTService::disconnectInternal(MQTTConnection* connection) {
    auto& c = *connection;
    if (c.m_state == MQTT_STATE_DISCONNECTING) return;
    c.setInternalState(MQTT_STATE_DISCONNECTING);
    {
        std::lock_guard lock(c.m_clientMutex);
        if (c.m_client) mosquitto_disconnect(c.m_client.get());
        c.m_client.reset();
        c.m_hasClient = false;
    }
    c.deliverEvents();
    c.dispose();
    c.m_awaitingAcceptance = false;
    c.notifySystem(MQTT_EVENT_CLOSED, 0);
    {
        std::lock_guard lock(m_mutex);
        m_connections.remove(connection);
    }
    c.setInternalState(MQTT_STATE_CLOSED);
}

void MQTTService::forget(MQTTConnection* connection) {
    const Turn turn(*this, connection);
    std::lock_guard lock(m_mutex);
    m_connections.remove(connection);
}

}  // namespace tamselBase::Net::MQTT
