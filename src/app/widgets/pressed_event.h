// Tells the analytics which button was pressed.
#pragma once

#include "phone/device/sdkbox/plugin_google_analytics.h"

inline void logPressed(const std::string& action) {
    sdkbox::PluginGoogleAnalytics::logEvent("Pressed:UI", action, "", 0);
}
