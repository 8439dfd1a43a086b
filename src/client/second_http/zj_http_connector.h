// One request of the second HTTP stack, which serves the downloads: it seals nothing, judges no status and
// pauses no queue. GL thread.
//
// Its owner may destroy it at any time, also inside a callback: the transfer then runs out unheard.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/second_http/zj_http_response.h"
#include "framework/core/net/web_request.h"

class ZJHttpConnector {
public:
    using WebRequest = tamselBase::Net::WebRequest;
    using Callback = std::function<void(const ZJHttpResponse& response)>;
    using ErrorCallback = std::function<void(const ZJHttpError& error)>;

    explicit ZJHttpConnector(std::string url = {}, WebRequest::tagMETHOD method = WebRequest::GET);
    // The same request once more: with the headers of now, without callbacks.
    ZJHttpConnector(const ZJHttpConnector& other);
    ZJHttpConnector& operator=(const ZJHttpConnector&) = delete;

    void setUrl(std::string url) { url_ = std::move(url); }
    void setMethod(WebRequest::tagMETHOD method) { method_ = method; }
    void setRequestBody(std::string body) { requestBody_ = std::move(body); }
    void setTag(int tag) { tag_ = tag; }
    int getTag() const { return tag_; }
    void setAsyncCallback(Callback callback) { onResponse_ = std::move(callback); }
    void setAsyncErrorCallback(ErrorCallback callback) { onError_ = std::move(callback); }
    // Reads language, session and user code anew. The last two are sent to the app host alone.
    void initializeRequestHeader();

    // With a callback on the job thread: one of the two callbacks follows in a later pass, also when the job
    // is cancelled. Without, at once on this thread.
    void connect();
    int getStatusCode() const { return statusCode_; }
    // Of a transfer on this thread; opened, if it came enciphered.
    const std::string& getResponseBody() const { return responseBody_; }

    // What {"encoded": true, "data": ...} holds; any other text as it is.
    static std::string unobfuscated(std::string text);
    // Names the framework that this stack belongs to. Requests send the game's user agent instead.
    static std::string createUserAgent();

private:
    class Transfer;

    std::unique_ptr<WebRequest> createRequest();
    void sendSynchronously(WebRequest& request);

    std::string url_;
    WebRequest::tagMETHOD method_;
    ZJHttpResponse::Headers requestHeaders_;
    ZJHttpResponse::Headers credentials_;
    std::string requestBody_;
    int tag_ = 0;
    Callback onResponse_;
    ErrorCallback onError_;
    int statusCode_ = ZJHttpResponse::kNoStatus;
    std::string responseBody_;
    std::shared_ptr<ZJHttpConnector*>
        lifetimeToken_;  // the latest transfer holds it weakly, to find us or not
};
