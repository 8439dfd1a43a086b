// Web pages that the phone lays over the game: terms, notices, account linking, offer details. A scene
// derives from QVWebViewDelegate (web_view_delegate.h) instead of calling these itself. GL thread.
#pragma once

#include "phone/java/jni.h"

namespace tamselBase {

// What a page asks for with HTTP authentication. An empty host: none.
struct tagQVWebViewAuthInfo {
    const char* host = "";
    int port = 0;
    const char* user = "";
    const char* password = "";
    const char* realm = "";
};

enum WebViewBounces : int {
    WEB_VIEW_BOUNCES_OFF = 0,
    WEB_VIEW_BOUNCES_ON = 1,
};

}  // namespace tamselBase

// The rectangle is in pixels of the surface, origin top left; with `convert` 1 in points of the design. The
// caller chooses the id. The authentication goes field by field; port and realm are not used. True when the
// view was made.
bool addWebView(int x, int y, int width, int height, const char* url, int id, int extra, int convert,
                tamselBase::WebViewBounces bounces, const char* host, int port, const char* user,
                const char* password, const char* realm = nullptr);
bool addWebViewWithHeader(int x, int y, int width, int height, const char* url, int count,
                          const char* const* names, const char* const* values, int id, int extra, int convert,
                          tamselBase::WebViewBounces bounces, const char* host, int port, const char* user,
                          const char* password, const char* realm = nullptr);
// The data is posted to the address as a form.
bool addWebViewWithData(int x, int y, int width, int height, const char* url, const char* postData, int id,
                        int extra, int convert, tamselBase::WebViewBounces bounces, const char* host,
                        int port, const char* user, const char* password, const char* realm = nullptr);
// An id that no view has is harmless, here and below.
void removeWebView(int id);

void enableWebView(bool enabled, int id);
void bouncesWebView(bool bounces, int id);
void setRectWebView(int x, int y, int width, int height, int id, int convert);
void setOrderWebView(int first, int second);
void reloadWebView(int id);
void requestWebView(const char* url, int id, const char* host, int port, const char* user,
                    const char* password, const char* realm = nullptr);
void requestWebViewWithHeader(const char* url, int count, const char* const* names, const char* const* values,
                              int id, const char* host, int port, const char* user, const char* password,
                              const char* realm = nullptr);
void requestWebViewWithData(const char* url, const char* postData, int id, const char* host, int port,
                            const char* user, const char* password, const char* realm = nullptr);
void executeJsInWebView(const char* script, int id);

// One receiver of each kind; the last one set counts, null is none. Texts are gone after the call.
//
// Asked before each page: true lets it load, false refuses it. Without a receiver the phone loads every page.
// Commands of a page to the game come here, too, as addresses. `reserved` is null, n the view's id.
using WebViewShouldStartLoad = bool (*)(const char* url, void* reserved, int n);
void setCallbackForWebViewShouldStartLoadWithRequest(WebViewShouldStartLoad callback);
void setCallbackForWebViewDidFinishLoad(void (*callback)(int id));
void setCallbackForWebViewDidFailLoadWithError(void (*callback)(const char* text));
// No page picture is ever delivered.
void setCallbackForWebViewDidFinishLoadWithScreenCapture(void (*callback)());
