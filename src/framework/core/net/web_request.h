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

    virtual void setty(const char* text, int length) { m_text.assign(text, length > 0 ? length : 0); }
    const char* getText() const { return m_text.c_str(); }

private:
    std::string m_text;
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
        failed = 0x40000001,       // connection lost or refused, certificate not trusted, time over
        failedOther = 0x40000002,  // for listeners a failure as well; this transport does not send it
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
    static constexpr std::uint32_t bodyBit = 0x40000000;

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
    virtual void setMethod(tagMETHOD method) { m_method = method; }
    virtual tagMETHOD getMethod() { return m_method; }

    // Status and length of the reply, -1 while unknown.
    virtual int getResponseCode() { return m_responseCode; }
    virtual std::int64_t getContentLength() { return m_contentLength; }
    virtual void setContentLength(std::int64_t length) { m_contentLength = length; }

    virtual const char* getContentType() { return nullptr; }
    virtual void setContentType(const char* type) {}
    // Asks for a compressed reply; the listener gets it unpacked.
    virtual void enableHttpDeflate(bool enable) { m_httpDeflate = enable; }
    virtual int setRequestHeader(const char* name, const char* value) {
        return m_requestHeaders.set(name, value);
    }
    // Limit of the whole transfer in milliseconds; gives the previous one.
    virtual int setTimeout(int milliseconds);
    virtual int getTimeout() { return m_timeout; }

    // Form fields; sent when no raw body is set.
    virtual int setNamedRequestBody(const char* name, const char* value) {
        return m_namedRequestBody.set(name, value);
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

    virtual WebHeaderCollection* getRequestHeaders() { return &m_requestHeaders; }
    virtual WebHeaderCollection* getResponseHeaders() { return &m_responseHeaders; }
    // Not owned.
    virtual void setListener(WebRequestListener* listener) { m_listener = listener; }
    virtual WebRequestListener* getListener() { return m_listener; }
    // The caller's own mark, for its listener.
    virtual void setObjectIdentifier(void* identifier) { m_objectIdentifier = identifier; }
    virtual void* getObjectIdentifier() { return m_objectIdentifier; }
    virtual void setAsync(bool async) { m_async = async; }
    virtual bool isAsync() { return m_async; }
    virtual Platform::QVUri getRequestUri() { return m_requestUri; }
    virtual void setRequestUri(const char* uri);
    // No transfer runs: the request may be closed and destroyed.
    virtual bool isDisposable() { return m_disposable; }
    virtual void setResponseCode(int code) { m_responseCode = code; }

protected:
    bool hasBody() const { return (m_method & bodyBit) != 0; }

    int m_responseCode = -1;
    std::int64_t m_contentLength = -1;
    std::atomic<WebRequestListener*> m_listener = nullptr;
    void* m_objectIdentifier = nullptr;
    bool m_async = false;
    bool m_httpDeflate = false;
    int m_timeout = 60000;
    std::atomic<bool> m_disposable = true;
    Platform::QVUri m_requestUri;
    tagMETHOD m_method = GET;
    WebHeaderCollection m_responseHeaders;
    WebHeaderCollection m_requestHeaders;
    WebHeaderCollection m_namedRequestBody;
    util::VariableBuffer m_requestBody;
};

}  // namespace tamselBase::Net
