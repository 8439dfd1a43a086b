// Web pages that are shown on top of the game, such as terms and notices. Scenes should derive from
// QVWebViewDelegate (web_view_delegate.h) instead of calling these functions. Use this on the GL thread only.
#pragma once

#include "phone/java/jni.h"

namespace tamselBase {

// Credentials for HTTP authentication. The host is empty if the page needs none.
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

// Opens a web page on top of the game. Returns true if the view has been created. The rectangle is in surface
// pixels or, if `convert` is 1, in design points. Its origin is at the top left. The caller chooses the ID.
// `host`, `user` and `password` are for HTTP authentication; `port` and `realm` are ignored.
bool addWebView(int x, int y, int width, int height, const char* url, int id, int extra, int convert,
                tamselBase::WebViewBounces bounces, const char* host, int port, const char* user,
                const char* password, const char* realm = nullptr);
bool addWebViewWithHeader(int x, int y, int width, int height, const char* url, int count,
                          const char* const* names, const char* const* values, int id, int extra, int convert,
                          tamselBase::WebViewBounces bounces, const char* host, int port, const char* user,
                          const char* password, const char* realm = nullptr);
// Opens the page with a POST request. `postData` is sent as form data.
bool addWebViewWithData(int x, int y, int width, int height, const char* url, const char* postData, int id,
                        int extra, int convert, tamselBase::WebViewBounces bounces, const char* host,
                        int port, const char* user, const char* password, const char* realm = nullptr);
// The functions below do nothing if there is no view with the given ID.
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

// Callbacks for all web views. Setting a callback replaces the previous callback of the same kind, and null
// removes it. The text arguments are valid only during the call.
//
// WebViewShouldStartLoad is called before a page is loaded. Return false to block the page. Commands from a
// page to the game are URLs too, so they are also passed to this callback. `reserved` is null, and `n` is the
// ID of the view.
using WebViewShouldStartLoad = bool (*)(const char* url, void* reserved, int n);
void setCallbackForWebViewShouldStartLoadWithRequest(WebViewShouldStartLoad callback);
void setCallbackForWebViewDidFinishLoad(void (*callback)(int id));
void setCallbackForWebViewDidFailLoadWithError(void (*callback)(const char* text));
// Does nothing, because screenshots of pages aren't supported.
void setCallbackForWebViewDidFinishLoadWithScreenCapture(void (*callback)());
