// Base class for scenes with web pages. Closes the scene's pages when the scene is destroyed.
//
// T must have the static functions `callbackForWebViewShouldStartLoadWithRequest`,
// `callbackForWebViewDidFinishLoad` and `callbackForWebViewDidFailLoadWithError`.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "framework/media/bridge/web_view.h"

namespace tamselBase {

template <class T>
class QVWebViewDelegate {
public:
    using Headers = std::map<std::string, std::string>;

    QVWebViewDelegate() = default;
    QVWebViewDelegate(const QVWebViewDelegate&) = delete;
    QVWebViewDelegate& operator=(const QVWebViewDelegate&) = delete;
    virtual ~QVWebViewDelegate() {
        for (const int id : webViews_) removeWebView(id);
    }

    // Registers this scene's callbacks, which replace those of any other scene. Call this again after a scene
    // on top of this one has closed.
    static void attach() {
        setCallbackForWebViewShouldStartLoadWithRequest(&T::callbackForWebViewShouldStartLoadWithRequest);
        setCallbackForWebViewDidFinishLoad(&T::callbackForWebViewDidFinishLoad);
        setCallbackForWebViewDidFailLoadWithError(&T::callbackForWebViewDidFailLoadWithError);
    }

    // The rectangle is in design points if `scale` is 1, otherwise in surface pixels. The y axis always
    // points down.
    void createWebView(const engine::Rect& rect, const std::string& url, const std::string& data, int id,
                       int extra, int scale, WebViewBounces bounces, const tagQVWebViewAuthInfo& auth) {
        remember(id, addWebViewWithData(int(rect.origin.x), int(rect.origin.y), int(rect.size.width),
                                        int(rect.size.height), url.c_str(), data.c_str(), id, extra, scale,
                                        bounces, auth.host, auth.port, auth.user, auth.password, auth.realm));
    }
    // Does nothing if `headers` is empty.
    void createWebView(const engine::Rect& rect, const std::string& url, const Headers& headers, int id,
                       int extra, int scale, WebViewBounces bounces, const tagQVWebViewAuthInfo& auth) {
        if (headers.empty()) return;
        std::vector<const char*> names, values;
        for (const auto& [name, value] : headers) {
            names.push_back(name.c_str());
            values.push_back(value.c_str());
        }
        remember(id, addWebViewWithHeader(int(rect.origin.x), int(rect.origin.y), int(rect.size.width),
                                          int(rect.size.height), url.c_str(), int(names.size()), names.data(),
                                          values.data(), id, extra, scale, bounces, auth.host, auth.port,
                                          auth.user, auth.password, auth.realm));
    }

    void closeWebView(int id) {
        if (std::erase(webViews_, id) > 0) removeWebView(id);
    }

private:
    void remember(int id, bool created) {
        if (created) webViews_.push_back(id);
    }

    std::vector<int> webViews_;
};

}  // namespace tamselBase
