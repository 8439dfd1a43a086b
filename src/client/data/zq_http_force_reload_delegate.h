// The check for stale resources, which any reply can report. A scene passes its replies to
// `checkReloadRequired`. If a reload is required, the scene shows the message and returns to the title
// screen.
#pragma once

#include <string>

class HttpReply;

class ZQHttpForceReloadDelegate {
public:
    static bool checkReloadRequired(const HttpReply* connector);
    static std::string getForceReloadMessage();
};
