// One client connection to an MQTT broker. Its user makes it, writes the settings below, hands it to
// MQTTService::connectInternal and owns it all the time. Subscribe, publish and the rest may be called from
// any thread and from the listener.
//
// Subscriptions live as long as the session: after a lost connection the listener's onMqttEventConnected
// comes again, and subscribes again.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/net/hk_url.h"
#include "framework/core/net/host_lookup.h"
#include "framework/core/util/cache_map.h"
#include "framework/core/util/variable_buffer.h"

struct mosquitto;

namespace tamselBase::Net::MQTT {

class MQTTConnection;

// One received message, valid during the listener's call.
class MQTTMessage {
public:
    virtual ~MQTTMessage() = default;

    // Copies a message record of the client library.
    void sovietize(const void* message, unsigned size);

    int messageId = 0;
    int qos = 0;
    bool retain = false;
    std::string topic;
    util::VariableBuffer payload;
};

class TopicState {
public:
    explicit TopicState(std::string name) : topic(std::move(name)) {}
    virtual ~TopicState() = default;

    const std::string topic;
    int messageId = 0;  // of the last subscribe or unsubscribe request
    std::atomic<bool> subscribed = false;
};

enum tagMQTT_EVENT_ID : std::uint32_t {
    MQTT_EVENT_CONNECTED = 1,
    MQTT_EVENT_CLOSED = 2,
    MQTT_EVENT_STATE = 0x10000001,           // data: the new state as a number
    MQTT_EVENT_RETRY = 0x20000002,           // waits for the next attempt; data: attempts made, as a number
    MQTT_EVENT_RECONNECTED = 0x20000004,     // comes before the connected event
    MQTT_EVENT_CONNECT_FAILED = 0x80000001,  // no way to the broker, or the broker refused
    MQTT_EVENT_ATTEMPTS_EXHAUSTED = 0xA0000008,  // the connection is closed next
};

// The value of the two events that are failures; all others come with 0.
inline constexpr unsigned MQTT_EVENT_VALUE_FAILED = 0xFFFFFFFF;

// All calls come on the service's thread, one at a time; only MQTT_EVENT_STATE comes on the thread that
// changes the state. No lock is held: a listener may publish, subscribe and wait for its own threads.
class MQTTEventListener {
public:
    virtual ~MQTTEventListener() = default;

    virtual void onMqttEventConnected(MQTTConnection* connection) {}
    virtual void onMqttEventDisconnect(MQTTConnection* connection) {}
    virtual void onMqttEventPublish(MQTTConnection* connection, int mid) {}
    virtual void onMqttEventMessage(MQTTConnection* connection, const MQTTMessage* message) {}
    // A granted quality of 128 is the broker's refusal.
    virtual void onMqttEventSubscribe(MQTTConnection* connection, int mid, int qosCount,
                                      const int* grantedQos) {}
    virtual void onMqttEventUnsubscribe(MQTTConnection* connection, int mid) {}
    virtual void onMqttEventSystem(MQTTConnection* connection, tagMQTT_EVENT_ID id, unsigned value,
                                   const void* data) {}
};

enum tagMQTT_STATE : std::uint32_t {
    MQTT_STATE_CREATED = 0x88000000,
    MQTT_STATE_CONNECTED = 0x40000002,
    MQTT_STATE_LOST = 0x90000006,
    MQTT_STATE_EXHAUSTED = 0x90000008,
    MQTT_STATE_DISCONNECT_REQUESTED = 0xA0000003,
    MQTT_STATE_DISCONNECTING = 0xA0000004,
    MQTT_STATE_CLOSED = 0x88000005,

    MQTT_STATE_BIT_CONNECTED = 0x40000000,
    MQTT_STATE_BIT_DISCONNECT = 0x20000000,
    MQTT_STATE_BIT_IDLE = 0x08000000,  // may be registered and destroyed
};

class MQTTConnection {
public:
    // Settings, to be written before connectInternal.
    std::string userName;
    std::string password;
    bool useCredentials = false;
    std::uint16_t keepAlive = 60;  // seconds
    bool libraryLog = false;
    unsigned reconnectDelay = 2;  // seconds, as the next; for the client library's own reconnection
    unsigned maximumReconnectDelay = 10;
    bool exponentialBackOff = true;
    // A new connection and a lost one are tried once more than this, the first time at once. 0: a new one is
    // tried once, a lost one never.
    unsigned maximumReconnectAttempts = 2;
    unsigned retryInterval = 10000;  // ms between attempts
    bool cleanSession = true;
    MQTTEventListener* listener = nullptr;  // not owned

    explicit MQTTConnection(const HKURL& url);
    // Lets go of the broker without a goodbye when it is still connected; waits for a listener's call that
    // is under way, so never from inside one.
    virtual ~MQTTConnection();
    MQTTConnection(const MQTTConnection&) = delete;
    MQTTConnection& operator=(const MQTTConnection&) = delete;

    // 0; the client library's error with bit 0x80000000; 0x80000000 while not connected, and for a topic
    // that has a state in this session already.
    int subscribe(const char* topic, unsigned qos);
    int unsubscribe(const char* topic);
    int publish(const char* topic, unsigned qos, bool retain, const std::uint8_t* payload, unsigned length,
                int* mid);
    int publishString(const char* topic, unsigned qos, bool retain, const char* text, int* mid);
    // The broker learns of a will at the next connect. Refused before the service has begun the first one.
    int willSet(const char* topic, unsigned qos, bool retain, const char* text);
    int willSet(const char* topic, unsigned qos, bool retain, const std::uint8_t* payload, unsigned length);
    int willClear();
    int reconnect();
    int disconnect();

    std::uint32_t getInternalState() const { return state_; }
    bool isConnected() const { return state_ & MQTT_STATE_BIT_CONNECTED; }
    void setInternalState(std::uint32_t state);

    // For the listener: null when unknown, valid until its call returns.
    TopicState* getTopicStateByName(const char* topic);
    TopicState* getTopicStateByMessageId(int mid);
    // Forgets all topics. Does not close the connection.
    void dispose();

    // One network step, on the service's thread.
    void service();

private:
    friend class MQTTService;
    friend struct ClientCallbacks;

    // What the client library reported during a call; told to the listener after it, without the lock.
    struct Event {
        enum Kind { accepted, refused, disconnected, published, message, subscribed, unsubscribed } kind;
        int value = 0;  // message id, or the library's reason
        int systemError = 0;
        std::vector<int> grantedQos = {};
        std::unique_ptr<MQTTMessage> received = {};
    };
    struct ClientDeleter {
        void operator()(mosquitto* client) const;
    };

    // False when the state is the same already, or a disconnect is requested, which nothing undoes.
    bool enterState(std::uint32_t state);
    // The same, and tells the listener.
    bool changeState(std::uint32_t state);
    // The broker has not been there at all: no socket came to be, or nobody has answered.
    bool couldNotReachBroker(int reason) const;
    bool mayReconnect() const { return maximumReconnectAttempts != 0; }
    void deliverEvents();
    void deliver(const Event& event);
    void notifySystem(tagMQTT_EVENT_ID id, unsigned value, std::uintptr_t data = 0);
    // The caller holds clientMutex_ for both.
    void registerTopicState(std::unique_ptr<TopicState> state);
    void clearTopics();

    const HKURL url_;
    std::string clientId_;
    std::atomic<std::uint32_t> state_ = MQTT_STATE_CREATED;
    std::atomic<bool> hasClient_ = false;

    // Guards the client, the topics and the events. Never held while the listener is called.
    std::mutex clientMutex_;
    std::unique_ptr<mosquitto, ClientDeleter> client_;
    util::CacheMap<std::string, std::unique_ptr<TopicState>> topicsByName_;
    util::CacheMap<int, TopicState*> topicsByMessageId_;
    std::vector<Event> events_;

    // Of the service's thread.
    bool started_ = false;
    HostLookup lookup_;
    std::deque<std::string> addresses_;  // of the broker, still to be tried
    bool awaitingAcceptance_ = false;    // a socket is made, the broker has not answered yet
    unsigned attemptsMade_ = 0;
    std::chrono::steady_clock::time_point acceptedAt_;
    std::optional<std::chrono::steady_clock::time_point> nextAttempt_;
};

}  // namespace tamselBase::Net::MQTT
