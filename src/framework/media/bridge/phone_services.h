// Small phone services: push and local notifications, store pages, links and screen sleep. Use this on the GL
// thread only.
//
// Results are passed to callbacks, which may be called on any thread. Setting a callback replaces the
// previous callback of the same kind, and null removes it. The text arguments of a callback are valid only
// during the call.
#pragma once

#include "phone/java/jni.h"

// Registers for push notifications. The callback receives the push token, or null if the phone has none.
void registNotification(void (*callback)(const char* token));
void setCallbackForReceiveNotification(void (*callback)(const char* text));
void setCallbackForReceiveNotificationError(void (*callback)(const char* text));
void setCallbackForReceiveLocalNotification(void (*callback)(const char* first, const char* second));
void registLocalNotification(int n, const char* first, const char* second);
void cancelLocalNotification(const char* text);

// Open the app's store page and its review page. Pass "" for both parameters.
void execUpdate(const char* ignored, const char* text);
void execReview(const char* ignored, const char* text);
void checkUpdate(bool flag, int n, int x, int y, const char* text);
void setCallbackForCheckUpdate(void (*callback)(int result));

// Opens a URL, which may also be a link to another app.
void execUrlScheme(const char* url);
// Asks the player for permission to access the phone's location.
bool getLocation();
// Pass false to keep the screen on.
void setDeviceSleep(bool allow);
// Keeps the screen on while at least one object of this class exists. Prefer it to `setDeviceSleep` for
// activities that span several scenes or can end in several ways.
class ScreenWakeLock {
public:
    ScreenWakeLock();
    ~ScreenWakeLock();
    ScreenWakeLock(const ScreenWakeLock&) = delete;
    ScreenWakeLock& operator=(const ScreenWakeLock&) = delete;
};
// Doesn't disable touches: the phone only records this setting. All callers pass false and 999.
void setUserInteractionEnabled(bool enabled, int n);
