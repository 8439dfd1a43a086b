// Lives from a registration for push messages until the phone's token has reached the server. GL thread.
//
//     if (NotificationContext::create(deviceKey))
//         registNotification(NotificationContext::callbackForRegistNotification);
#pragma once

#include <memory>
#include <string>
#include <string_view>

class NotificationContext {
public:
    // One that exists keeps its key. Null, and none exists, for an empty one.
    static NotificationContext* create(std::string_view deviceKey);
    static void callbackForRegistNotification(const char* token);

    explicit NotificationContext(std::string_view deviceKey) : deviceKey_(deviceKey) {}

private:
    static std::unique_ptr<NotificationContext> _instance;

    const std::string deviceKey_;
};
