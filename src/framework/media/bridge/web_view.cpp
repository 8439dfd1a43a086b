#include "framework/media/bridge/web_view.h"

#include <algorithm>
#include <atomic>

#include "engine/draw/view.h"
#include "framework/media/bridge/java_call.h"

using namespace tamselBase;

namespace {

constexpr char kDispatcher[] = "QVWebViewDispatcherNotify";

std::atomic<WebViewShouldStartLoad> startReceiver{nullptr};
std::atomic<void (*)(int)> finishReceiver{nullptr};
std::atomic<void (*)(const char*)> failReceiver{nullptr};

struct Rectangle {
    int x, y, width, height;
};

// If `convert` is 1, converts design points to surface pixels. The y axis always points down.
Rectangle toPixels(const Rectangle& points, int convert) {
    if (convert != 1) return points;
    const engine::Size frame = engine::View::shared().getFrameSize();
    const engine::Size design = engine::View::shared().getDesignSize();
    const float scaleX = frame.width / design.width, scaleY = frame.height / design.height;
    const float scale = std::min(scaleX, scaleY);
    // Use exactly 0 on an axis without an empty band. The sums below are truncated, so a rounding error could
    // shift the page by a pixel.
    const float left = scaleX > scaleY ? (frame.width - design.width * scale) * 0.5f : 0;
    const float top = scaleY > scaleX ? (frame.height - design.height * scale) * 0.5f : 0;
    const auto scaled = [scale](int value) { return static_cast<int>(static_cast<float>(value) * scale); };
    return {static_cast<int>(static_cast<float>(scaled(points.x)) + left),
            static_cast<int>(static_cast<float>(scaled(points.y)) + top), scaled(points.width),
            scaled(points.height)};
}

bool isNotEmpty(const char* host) {
    return host && *host;
}

Java::Texts texts(const char* const* values, int count) {
    return {values, values && count > 0 ? static_cast<std::size_t>(count) : 0};
}

}  // namespace

bool addWebView(int x, int y, int width, int height, const char* url, int id, int extra, int convert,
                WebViewBounces bounces, const char* host, int, const char* user, const char* password,
                const char*) {
    const Rectangle place = toPixels({x, y, width, height}, convert);
    return Java::call<bool>(kDispatcher, "addWebView",
                            "(IIIILjava/lang/String;IIIZLjava/lang/String;Ljava/lang/String;)Z", place.x,
                            place.y, place.width, place.height, url, id, extra, jint{bounces},
                            isNotEmpty(host), user, password);
}

bool addWebViewWithHeader(int x, int y, int width, int height, const char* url, int count,
                          const char* const* names, const char* const* values, int id, int extra, int convert,
                          WebViewBounces bounces, const char* host, int, const char* user,
                          const char* password, const char*) {
    const Rectangle place = toPixels({x, y, width, height}, convert);
    return Java::call<bool>(kDispatcher, "addWebView",
                            "(IIIILjava/lang/String;[Ljava/lang/String;[Ljava/lang/String;IIIZ"
                            "Ljava/lang/String;Ljava/lang/String;)Z",
                            place.x, place.y, place.width, place.height, url, texts(names, count),
                            texts(values, count), id, extra, jint{bounces}, isNotEmpty(host), user, password);
}

bool addWebViewWithData(int x, int y, int width, int height, const char* url, const char* postData, int id,
                        int extra, int convert, WebViewBounces bounces, const char* host, int,
                        const char* user, const char* password, const char*) {
    const Rectangle place = toPixels({x, y, width, height}, convert);
    return Java::call<bool>(
        kDispatcher, "addWebView",
        "(IIIILjava/lang/String;Ljava/lang/String;IIIZLjava/lang/String;Ljava/lang/String;)Z", place.x,
        place.y, place.width, place.height, url, postData, id, extra, jint{bounces}, isNotEmpty(host), user,
        password);
}

void removeWebView(int id) {
    Java::call(kDispatcher, "removeWebView", "(I)V", id);
}

void enableWebView(bool enabled, int id) {
    Java::call(kDispatcher, "enableWebView", "(ZI)V", enabled, id);
}

void bouncesWebView(bool bounces, int id) {
    Java::call(kDispatcher, "bouncesWebView", "(ZI)V", bounces, id);
}

void setRectWebView(int x, int y, int width, int height, int id, int convert) {
    const Rectangle place = toPixels({x, y, width, height}, convert);
    Java::call(kDispatcher, "setRectWebView", "(IIIII)V", place.x, place.y, place.width, place.height, id);
}

void setOrderWebView(int first, int second) {
    Java::call(kDispatcher, "setOrderWebView", "(II)V", first, second);
}

void reloadWebView(int id) {
    Java::call(kDispatcher, "reloadWebView", "(I)V", id);
}

void requestWebView(const char* url, int id, const char* host, int, const char* user, const char* password,
                    const char*) {
    Java::call(kDispatcher, "requestWebView", "(Ljava/lang/String;IZLjava/lang/String;Ljava/lang/String;)V",
               url, id, isNotEmpty(host), user, password);
}

void requestWebViewWithHeader(const char* url, int count, const char* const* names, const char* const* values,
                              int id, const char* host, int, const char* user, const char* password,
                              const char*) {
    Java::call(kDispatcher, "requestWebView",
               "(Ljava/lang/String;[Ljava/lang/String;[Ljava/lang/String;IZLjava/lang/String;"
               "Ljava/lang/String;)V",
               url, texts(names, count), texts(values, count), id, isNotEmpty(host), user, password);
}

void requestWebViewWithData(const char* url, const char* postData, int id, const char* host, int,
                            const char* user, const char* password, const char*) {
    Java::call(kDispatcher, "requestWebView",
               "(Ljava/lang/String;Ljava/lang/String;IZLjava/lang/String;Ljava/lang/String;)V", url, postData,
               id, isNotEmpty(host), user, password);
}

void executeJsInWebView(const char* script, int id) {
    Java::call(kDispatcher, "executeJsInWebView", "(Ljava/lang/String;I)V", script, id);
}

void setCallbackForWebViewShouldStartLoadWithRequest(WebViewShouldStartLoad callback) {
    startReceiver = callback;
}

void setCallbackForWebViewDidFinishLoad(void (*callback)(int id)) {
    finishReceiver = callback;
}

void setCallbackForWebViewDidFailLoadWithError(void (*callback)(const char* text)) {
    failReceiver = callback;
}

void setCallbackForWebViewDidFinishLoadWithScreenCapture(void (*)()) {}

extern "C" {

// The result is inverted: returning true blocks the page.
JNIEXPORT jboolean JNICALL
Java_jp_co_kolvan_tamsel_lib_QVWebView_nativeCallbackFuncForWebViewShouldStartLoadWithRequest(
    JNIEnv* environment, jclass, jstring url, jint n) {
    const WebViewShouldStartLoad receiver = startReceiver;
    if (!receiver) return JNI_FALSE;
    return receiver(Java::CallbackText(environment, url), nullptr, n) ? JNI_FALSE : JNI_TRUE;
}

JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVWebView_nativeCallbackFuncForWebViewDidFinishLoad(JNIEnv*, jclass, jint id) {
    if (const auto receiver = finishReceiver.load()) receiver(id);
}

JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVWebView_nativeCallbackFuncForWebViewDidFailLoadWithError(JNIEnv* environment,
                                                                                        jclass,
                                                                                        jstring text) {
    if (const auto receiver = failReceiver.load()) receiver(Java::CallbackText(environment, text));
}
}
