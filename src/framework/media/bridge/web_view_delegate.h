// What a scene with web pages derives from: it remembers the pages that the scene opened and removes them
// when the scene ends. T has three static functions: callbackForWebViewShouldStartLoadWithRequest,
// callbackForWebViewDidFinishLoad and callbackForWebViewDidFailLoadWithError.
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

    // Again whenever a scene that lay over this one is gone: the last scene's receivers count.
    static void attach() {
        setCallbackForWebViewShouldStartLoadWithRequest(&T::callbackForWebViewShouldStartLoadWithRequest);
        setCallbackForWebViewDidFinishLoad(&T::callbackForWebViewDidFinishLoad);
        setCallbackForWebViewDidFailLoadWithError(&T::callbackForWebViewDidFailLoadWithError);
    }

    // `scale` 1: the rectangle is in points of the design, y downwards.
    void createWebView(const engine::Rect& rect, const std::string& url, const std::string& data, int id,
                       int extra, int scale, WebViewBounces bounces, const tagQVWebViewAuthInfo& auth) {
        remember(id, addWebViewWithData(int(rect.origin.x), int(rect.origin.y), int(rect.size.width),
                                        int(rect.size.height), url.c_str(), data.c_str(), id, extra, scale,
                                        bounces, auth.host, auth.port, auth.user, auth.password, auth.realm));
    }
    // Without headers nothing opens.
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
