// Drives all MQTT connections from one thread: connects them, moves their packets, brings lost ones back and
// closes them on request. The battle's synchronisation is its user.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

#include "framework/core/net/mqtt_connection.h"
#include "framework/core/util/lists.h"
#include "phone/java/jni.h"

namespace tamselBase::Net::MQTT {

class MQTTService {
public:
    static MQTTService* m_kInstance;  // made by initialize, lives as long as the process

    static void initialize();
    // The loop runs until it is asked to stop; connections stay registered meanwhile.
    static void startService();
    static void stopService();

    virtual ~MQTTService() = default;

    int start();
    // Also between stopService and the loop's end.
    bool isRunning();

    // Registers an idle connection; waits until it is one. Without a client id a random one is made.
    int connectInternal(MQTTConnection* connection, const char* clientId);
    // With wait, the connection is idle and may be destroyed when this returns, unless the caller is a
    // listener: that one can't wait for itself.
    int requestDisconnectOperation(MQTTConnection* connection, bool wait);
    int waitForDisconnect(MQTTConnection** connection);
    int reconnectInternal(MQTTConnection* connection);

    int subscribe(MQTTConnection* connection, const char* topic, unsigned qos);
    int unsubscribe(MQTTConnection* connection, const char* topic);
    int publish(MQTTConnection* connection, const char* topic, unsigned qos, bool retain,
                const std::uint8_t* payload, unsigned length, int* mid);
    int willSet(MQTTConnection* connection, const char* topic, unsigned qos, bool retain,
                const std::uint8_t* payload, unsigned length);
    int willClear(MQTTConnection* connection);

    static void mqttServiceLoop(void* service);
    static void invokeThread(JNIEnv* env, jobject object, std::int64_t service);

private:
    friend class MQTTConnection;

    // Reserves a connection for the calling thread, so that nobody else drives or destroys it.
    class Reservation;

    void performStep(MQTTConnection* connection);
    int connectInternalEx(MQTTConnection* connection);
    void connectToNextAddress(MQTTConnection* connection);
    int retryInternal(MQTTConnection* connection);
    void disconnectInternal(MQTTConnection* connection);
    int runLoop(MQTTConnection* connection);
    void waitUntilIdle(MQTTConnection* connection);
    void forget(MQTTConnection* connection);

    std::mutex mutex_;  // guards all below; never held while a connection is driven
    std::condition_variable changed_;
    bool running_ = false;
    bool stopRequested_ = false;
    util::rectilinear_ref<MQTTConnection*> connections_;  // in the order of registration, not owned
    MQTTConnection* reservedConnection_ = nullptr;
    std::thread::id reservationOwner_;
};

}  // namespace tamselBase::Net::MQTT
