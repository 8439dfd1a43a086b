// Small services of the phone: push and local notifications, store pages, links, screen sleep. GL thread.
//
// Answers come through one receiver of each kind; the last one set counts, null is none. They may come on any
// thread, and their texts are gone after the call.
#pragma once

#include "phone/java/jni.h"

// The receiver gets the push token, or null when the phone has none.
void registNotification(void (*callback)(const char* token));
void setCallbackForReceiveNotification(void (*callback)(const char* text));
void setCallbackForReceiveNotificationError(void (*callback)(const char* text));
void setCallbackForReceiveLocalNotification(void (*callback)(const char* first, const char* second));
void registLocalNotification(int n, const char* first, const char* second);
void cancelLocalNotification(const char* text);

// The app's page in the store, and its page for reviews. Callers pass "" for both texts.
void execUpdate(const char* ignored, const char* text);
void execReview(const char* ignored, const char* text);
void checkUpdate(bool flag, int n, int x, int y, const char* text);
void setCallbackForCheckUpdate(void (*callback)(int result));

// Opens an address or another app's link.
void execUrlScheme(const char* url);
// Asks for the permission to use the position.
bool getLocation();
// False keeps the screen on.
void setDeviceSleep(bool allow);
// Keeps the screen on while one or more of them live. For what goes on from scene to scene, whichever way it
// ends.
class ScreenWakeLock {
public:
    ScreenWakeLock();
    ~ScreenWakeLock();
    ScreenWakeLock(const ScreenWakeLock&) = delete;
    ScreenWakeLock& operator=(const ScreenWakeLock&) = delete;
};
// Only noted by the phone; touches always arrive. Every caller passes false and 999.
void setUserInteractionEnabled(bool enabled, int n);
