#include "app/requests/notification_context.h"

#include "client/storage/personal_database.h"
#include "framework/core/platform/not_built_yet.h"
#include "framework/media/bridge/phone_services.h"

std::unique_ptr<NotificationContext> NotificationContext::_instance;

void NotificationContext::registerDevice() {
    if (std::string uuid; PersonalDatabase::getInstance()->getUUID(uuid) && create(uuid))
        registNotification(callbackForRegistNotification);
}

NotificationContext* NotificationContext::create(std::string_view deviceKey) {
    if (!_instance && !deviceKey.empty()) _instance = std::make_unique<NotificationContext>(deviceKey);
    return _instance.get();
}

void NotificationContext::callbackForRegistNotification(const char* token) {
    NOT_BUILT_YET("sending the push token to the server");
}
