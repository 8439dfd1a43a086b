#include "framework/media/bridge/phone_services.h"

#include <atomic>

#include "framework/media/bridge/java_call.h"

using tamselBase::Java::call;
using tamselBase::Java::CallbackText;

namespace {

using TextReceiver = void (*)(const char*);

std::atomic<TextReceiver> registrationReceiver{nullptr};
std::atomic<TextReceiver> notificationReceiver{nullptr};
std::atomic<TextReceiver> notificationErrorReceiver{nullptr};
std::atomic<void (*)(const char*, const char*)> localNotificationReceiver{nullptr};
std::atomic<void (*)(int)> updateReceiver{nullptr};

void pass(TextReceiver receiver, JNIEnv* environment, jstring text) {
    if (receiver) receiver(CallbackText(environment, text));
}

}  // namespace

void registNotification(void (*callback)(const char* token)) {
    registrationReceiver = callback;
    call("QVNotificationDispatcherNotify", "registNotification", "()V");
}

void setCallbackForReceiveNotification(void (*callback)(const char* text)) {
    notificationReceiver = callback;
}

void setCallbackForReceiveNotificationError(void (*callback)(const char* text)) {
    notificationErrorReceiver = callback;
}

void setCallbackForReceiveLocalNotification(void (*callback)(const char* first, const char* second)) {
    localNotificationReceiver = callback;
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
    updateReceiver = callback;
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

void setUserInteractionEnabled(bool enabled, int n) {
    call("QVTouchDispatcherNotify", "setUserInteractionEnabled", "(ZI)V", enabled, n);
}

extern "C" {

JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForRegistNotification(
    JNIEnv* environment, jclass, jstring token) {
    pass(registrationReceiver, environment, token);
}
JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForReceiveNotification(
    JNIEnv* environment, jclass, jstring text) {
    pass(notificationReceiver, environment, text);
}
JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForReceiveNotificationError(
    JNIEnv* environment, jclass, jstring text) {
    pass(notificationErrorReceiver, environment, text);
}
JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVNotificationDispatcherNotify_nativeCallbackFuncForReceiveLocalNotification(
    JNIEnv* environment, jclass, jstring first, jstring second) {
    if (const auto receiver = localNotificationReceiver.load())
        receiver(CallbackText(environment, first), CallbackText(environment, second));
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVUpdate_nativeCallbackFuncForCheckUpdate(JNIEnv*, jclass,
                                                                                              jint result) {
    if (const auto receiver = updateReceiver.load()) receiver(result);
}
}
