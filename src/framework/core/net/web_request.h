// One HTTP request with its reply: the game's API calls, its downloads and the payment calls all go through
// it. Made with create, filled in, started once with beginGetResponse (an async one inside a job of the job
// thread), and destroyed by its owner once isDisposable says so.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "framework/core/net/web_header_collection.h"
#include "framework/core/util/variable_buffer.h"

namespace tamselBase::IO {
class Stream;
}

namespace tamselBase::Platform {

class QVUri {
public:
    virtual ~QVUri() = default;

    virtual void setty(const char* text, int length) { text_.assign(text, length > 0 ? length : 0); }
    const char* getText() const { return text_.c_str(); }

private:
    std::string text_;
};

}  // namespace tamselBase::Platform

namespace tamselBase::Net {

class WebRequest;

struct WebRequestEvent {
    // An async request reports started once, head once for each block of header lines, data for each piece
    // of the body, and at last exactly one of completed and a failure.
    enum tagWebRequestEvent : std::uint32_t {
        started = 0x80000001,
        head = 0x80000002,  // response code and content length are known
        data = 0x80000004,
        completed = 0x80000008,
        failed = 0x40000001,  // connection lost or refused, certificate not trusted
        timeOver = 0x40000002,
    };

    struct HttpEventArg {
        std::uint32_t reserved = 0;
        tagWebRequestEvent event = started;
        // Only for a piece of the body, and only during the call.
        std::uint32_t length = 0;
        const std::uint8_t* data = nullptr;
    };
};

class WebRequest {
public:
    // Bit 0x40000000: the request carries a body.
    enum tagMETHOD : std::uint32_t {
        GET = 0x80000000,
        POST = 0x40000000,
        PUT = 0x40000002,
        DELETE = 0x80000004,
    };
    static constexpr std::uint32_t kBodyBit = 0x40000000;

    class WebRequestListener {
    public:
        virtual ~WebRequestListener() = default;
        // On the thread that performs the transfer, one call at a time.
        virtual void recieveWebRequestEvent(WebRequestEvent::tagWebRequestEvent event, WebRequest* request,
                                            WebRequestEvent::HttpEventArg* arg) = 0;
    };

    // The caller owns the request.
    static WebRequest* create(const char* uri, tagMETHOD method);
    // Uses the given request again.
    static WebRequest* create(const char* uri, WebRequest** request, tagMETHOD method);

    WebRequest() = default;
    virtual ~WebRequest() = default;
    WebRequest(const WebRequest&) = delete;
    WebRequest& operator=(const WebRequest&) = delete;

    virtual int init(const char* uri) { return 0; }
    virtual void rebase() {}
    // Redirects are never followed: a 3xx reply comes as it is.
    virtual void allowAutoRedirect(bool) {}
    virtual bool isAllowAutoRedirect() { return false; }
    virtual void setMethod(tagMETHOD method) { method_ = method; }
    virtual tagMETHOD getMethod() { return method_; }

    // Status and length of the reply, -1 while unknown.
    virtual int getResponseCode() { return responseCode_; }
    virtual std::int64_t getContentLength() { return contentLength_; }
    virtual void setContentLength(std::int64_t length) { contentLength_ = length; }

    virtual const char* getContentType() { return nullptr; }
    virtual void setContentType(const char* type) {}
    // Asks for a compressed reply; the listener gets it unpacked.
    virtual void enableHttpDeflate(bool enable) { httpDeflate_ = enable; }
    // 1; 0 for one with a line end, which is left out.
    virtual int setRequestHeader(const char* name, const char* value);
    // Limit of the whole transfer in milliseconds; gives the previous one.
    virtual int setTimeout(int milliseconds);
    virtual int getTimeout() { return timeout_; }

    // Form fields; sent when no raw body is set.
    virtual int setNamedRequestBody(const char* name, const char* value) {
        return namedRequestBody_.set(name, value);
    }
    // Both append to the raw body and give its new size (0 for an empty text).
    virtual int setRequestBody(const char* text);
    virtual int setRequestBody(const std::uint8_t* data, unsigned length);
    virtual void setBufferSize(unsigned bytes) {}

    // Performs the transfer of an async request. 1, or 0 after a failure.
    virtual int beginGetResponse() { return 1; }
    // Performs the transfer of any other request: the body, owned by the caller, or null.
    virtual IO::Stream* getResponse() { return nullptr; }
    virtual void endGetResponse() {}
    // A running transfer goes on to its end but no longer reports its completion. Any thread.
    virtual void abort() {}
    virtual void close() {}

    virtual WebHeaderCollection* getRequestHeaders() { return &requestHeaders_; }
    virtual WebHeaderCollection* getResponseHeaders() { return &responseHeaders_; }
    // Not owned.
    virtual void setListener(WebRequestListener* listener) { listener_ = listener; }
    virtual WebRequestListener* getListener() { return listener_; }
    // The caller's own mark, for its listener.
    virtual void setObjectIdentifier(void* identifier) { objectIdentifier_ = identifier; }
    virtual void* getObjectIdentifier() { return objectIdentifier_; }
    virtual void setAsync(bool async) { async_ = async; }
    virtual bool isAsync() { return async_; }
    virtual Platform::QVUri getRequestUri() { return requestUri_; }
    virtual void setRequestUri(const char* uri);
    // No transfer runs: the request may be closed and destroyed.
    virtual bool isDisposable() { return disposable_; }
    virtual void setResponseCode(int code) { responseCode_ = code; }

protected:
    bool hasBody() const { return (method_ & kBodyBit) != 0; }

    int responseCode_ = -1;
    std::int64_t contentLength_ = -1;
    std::atomic<WebRequestListener*> listener_ = nullptr;
    void* objectIdentifier_ = nullptr;
    bool async_ = false;
    bool httpDeflate_ = false;
    int timeout_ = 60000;
    std::atomic<bool> disposable_ = true;
    Platform::QVUri requestUri_;
    tagMETHOD method_ = GET;
    WebHeaderCollection responseHeaders_;
    WebHeaderCollection requestHeaders_;
    WebHeaderCollection namedRequestBody_;
    util::VariableBuffer requestBody_;
};

}  // namespace tamselBase::Net
