// A fake analytics SDK. Everything that the game reports is stored in the phone's records. Use it only on the
// GL thread.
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
