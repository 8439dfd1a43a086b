// The analytics kit as the game calls it: everything goes into the phone's records. GL thread.
#pragma once

#include <string>

namespace sdkbox {

class PluginGoogleAnalytics {
public:
    static void init();
    static void logScreen(const std::string& name);
    static void logEvent(const std::string& category, const std::string& action, const std::string& label,
                         int value);
    static void setUser(const std::string& id);
};

}  // namespace sdkbox
