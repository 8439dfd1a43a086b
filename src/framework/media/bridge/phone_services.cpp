#include "framework/media/bridge/phone_services.h"

#include <atomic>

#include "framework/media/bridge/java_call.h"

using tamselBase::Java::call;
using tamselBase::Java::CallbackText;

namespace {

using TextReceiver = void (*)(const char*);

std::atomic<TextReceiver> callbackForRegistNotification{nullptr};
std::atomic<TextReceiver> callbackForReceiveNotification{nullptr};
std::atomic<TextReceiver> callbackForReceiveNotificationError{nullptr};
std::atomic<void (*)(const char*, const char*)> callbackForReceiveLocalNotification{nullptr};
std::atomic<void (*)(int)> callbackForCheckUpdate{nullptr};
int wakeLockCount = 0;

void pass(TextReceiver receiver, JNIEnv* environment, jstring text) {
    if (receiver) receiver(CallbackText(environment, text));
}

}  // namespace

void registNotification(void (*callback)(const char* token)) {
    callbackForRegistNotification = callback;
    call("QVNotificationDispatcherNotify", "registNotification", "()V");
}

void setCallbackForReceiveNotification(void (*callback)(const char* text)) {
    callbackForReceiveNotification = callback;
}

void setCallbackForReceiveNotificationError(void (*callback)(const char* text)) {
    callbackForReceiveNotificationError = callback;
}

void setCallbackForReceiveLocalNotification(void (*callback)(const char* first, const char* second)) {
    callbackForReceiveLocalNotification = callback;
}

void registLocalNotification(int n, const char* first, const char* second) {
    call("QVNotificationDispatcherNotify", "registLocalNotification",
         "(JLjava/lang/String;Ljava/lang/String;)V", jlong{n}, first, second);
}

void cancelLocalNotification(const char* text) {
    call("QVNotificationDispatcherNotify", "cancelLocalNotification", "(Ljava/lang/String;)V", text);
}

void execUpdate(const char*, const char* text) {
    call("QVUpdateDispatcherNotify", "execUpdate", "(Ljava/lang/String;)V", text);
}

void execReview(const char*, const char* text) {
    call("QVUpdateDispatcherNotify", "execReview", "(Ljava/lang/String;)V", text);
}

void checkUpdate(bool flag, int n, int, int, const char* text) {
    call("QVUpdateDispatcherNotify", "checkUpdate", "(ZILjava/lang/String;)V", flag, n, text);
}

void setCallbackForCheckUpdate(void (*callback)(int result)) {
    callbackForCheckUpdate = callback;
}

void execUrlScheme(const char* url) {
    call("QVUrlSchemeDispatcherNotify", "execUrlScheme", "(Ljava/lang/String;)V", url);
}

bool getLocation() {
    return call<bool>("QVUrlSchemeDispatcherNotify", "getLocation", "()Z");
}

void setDeviceSleep(bool allow) {
    call("QVSleepSettingDispatcherNotify", "setDeviceSleep", "(Z)V", allow);
}

ScreenWakeLock::ScreenWakeLock() {
    if (wakeLockCount++ == 0) setDeviceSleep(false);
}

ScreenWakeLock::~ScreenWakeLock() {
    if (--wakeLockCount == 0) setDeviceSleep(true);
}

void setUserInteractionEnabled(bool enabled, int n) {
    call("QVTouchDispatcherNotify", "setUserInteractionEnabled", "(ZI)V", enabled, n);
}

extern "C" {

JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForRegistNotification(
    JNIEnv* environment, jclass, jstring token) {
    pass(callbackForRegistNotification, environment, token);
}
JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForReceiveNotification(
    JNIEnv* environment, jclass, jstring text) {
    pass(callbackForReceiveNotification, environment, text);
}
JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForReceiveNotificationError(
    JNIEnv* environment, jclass, jstring text) {
    pass(callbackForReceiveNotificationError, environment, text);
}
JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForReceiveLocalNotification(
    JNIEnv* environment, jclass, jstring first, jstring second) {
    if (const auto receiver = callbackForReceiveLocalNotification.load())
        receiver(CallbackText(environment, first), CallbackText(environment, second));
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVUpdate_nativeCallbackFuncForCheckUpdate(JNIEnv*, jclass,
                                                                                              jint result) {
    if (const auto receiver = callbackForCheckUpdate.load()) receiver(result);
}
}
