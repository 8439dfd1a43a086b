#include "phone/device/sdkbox/plugin_google_analytics.h"

#include "phone/device/phone.h"

namespace sdkbox {

using phone::device::Phone;

void PluginGoogleAnalytics::init() {}

void PluginGoogleAnalytics::logScreen(const std::string& name) {
    if (Phone* const phone = Phone::current()) phone->records.add("screen", {name});
}

void PluginGoogleAnalytics::logEvent(const std::string& category, const std::string& action,
                                     const std::string& label, int value) {
    if (Phone* const phone = Phone::current())
        phone->records.add("event", {category, action, label, std::to_string(value)});
}

void PluginGoogleAnalytics::setUser(const std::string& id) {
    if (Phone* const phone = Phone::current()) phone->records.add("user", {id});
}

}  // namespace sdkbox
