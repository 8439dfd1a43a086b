// A request of the second HTTP stack, which is used for downloads. The body isn't encrypted, and a failure
// never pauses the queue. Replies with an error status count as responses, not as errors. GL thread only.
//
// The owner may destroy the connector at any time, even inside a callback. No callbacks are called after
// that.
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
    // Copies a request for a retry. The copy has up-to-date headers and no callbacks.
    ZJHttpConnector(const ZJHttpConnector& other);
    ZJHttpConnector& operator=(const ZJHttpConnector&) = delete;

    void setUrl(std::string url) { url_ = std::move(url); }
    void setMethod(WebRequest::tagMETHOD method) { method_ = method; }
    void setRequestBody(std::string body) { requestBody_ = std::move(body); }
    void setTag(int tag) { tag_ = tag; }
    int getTag() const { return tag_; }
    void setAsyncCallback(Callback callback) { onResponse_ = std::move(callback); }
    void setAsyncErrorCallback(ErrorCallback callback) { onError_ = std::move(callback); }
    // Updates the language, the session and the user code in the headers. The session and the user code are
    // sent only to the game server.
    void initializeRequestHeader();

    // Sends the request. If a response callback is set, the request runs on the job thread, and one of the
    // two callbacks is called on the GL thread, even if the job is cancelled. Otherwise the request is
    // synchronous.
    void connect();
    int getStatusCode() const { return statusCode_; }
    // Returns the decrypted body of the reply. Available only after a synchronous request.
    const std::string& getResponseBody() const { return responseBody_; }

    // Returns the decrypted "data" of {"encoded": true, "data": ...}. Returns any other text unchanged.
    static std::string unobfuscated(std::string text);
    // Returns the framework's own user agent. Requests send the game's user agent instead.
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
    // The latest transfer holds a weak_ptr to this token, which expires when the connector is destroyed or
    // sends another request.
    std::shared_ptr<ZJHttpConnector*> lifetimeToken_;
};
