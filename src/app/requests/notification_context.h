// Lives from a registration for push messages until the phone's token has reached the server. GL thread.
#pragma once

#include <memory>
#include <string>
#include <string_view>

class NotificationContext {
public:
    // Asks the phone for its token, if the device has a unique key.
    static void registerDevice();

    // One that exists keeps its key. Null, and none exists, for an empty one.
    static NotificationContext* create(std::string_view deviceKey);
    static void callbackForRegistNotification(const char* token);

    explicit NotificationContext(std::string_view deviceKey) : deviceKey_(deviceKey) {}

private:
    static std::unique_ptr<NotificationContext> _instance;

    const std::string deviceKey_;
};
