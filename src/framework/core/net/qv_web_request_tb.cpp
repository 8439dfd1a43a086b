#include "framework/core/net/qv_web_request_tb.h"

#include <algorithm>
#include <utility>

#include "framework/core/io/memory_stream.h"
#include "framework/core/platform/result.h"
#include "framework/core/settings/service_settings.h"

namespace tamselBase::Net::Impl {

namespace {

constexpr std::size_t longestHeaderLine = 8189;
constexpr unsigned smallestBuffer = 2048;
constexpr int firstFinalStatus = 200;
constexpr int pollInterval = 1000;  // ms; libcurl wakes up earlier for its own deadlines

struct MultiCleanup {
    void operator()(CURLM* handle) const { curl_multi_cleanup(handle); }
};

}  // namespace

void QVWebRequest_TB::initializeTB() {
    static std::mutex mutex;
    static bool initialized = false;
    std::lock_guard lock(mutex);
    if (!initialized) initialized = curl_global_init(CURL_GLOBAL_ALL) == CURLE_OK;
}

QVWebRequest_TB::QVWebRequest_TB() = default;

QVWebRequest_TB::~QVWebRequest_TB() = default;

int QVWebRequest_TB::init(const char* uri) {
    setRequestUri(uri);
    m_easy.reset(curl_easy_init());
    CURL* const easy = m_easy.get();
    if (!easy) return 1;

    curl_easy_setopt(easy, CURLOPT_SSL_VERIFYPEER, 1L);
    const auto& authority = settings::serviceSettings().certificateAuthority;
    if (!authority.empty()) curl_easy_setopt(easy, CURLOPT_CAINFO, authority.c_str());
    // Newer versions of the protocol change the letter case of header names, which callers look up.
    curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_URL, uri);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, curl_write_memory_callback);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, curl_header_callback);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, curl_progress_callback);
    curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy, CURLOPT_HEADER, 0L);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);

    if (hasBody()) {
        setRequestHeader("Connection", "Close");
        setRequestHeader("Content-Type", "application/x-www-form-urlencoded");
    }
    if (m_method == PUT) curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, "PUT");
    if (m_method == DELETE) curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, "DELETE");
    m_disposable = false;
    return 0;
}

void QVWebRequest_TB::rebase() {
    m_easy.reset();
    m_headerLines.reset();
    m_response.reset();
    m_begun = m_started = false;
    m_responseCode = -1;
    m_contentLength = -1;
    m_responseHeaders.dispose();
    m_requestHeaders.dispose();
    m_namedRequestBody.dispose();
    m_requestBody.clear();
    m_disposable = true;
}

void QVWebRequest_TB::setContentType(const char* type) {
    setRequestHeader("Content-Type", type);
}

void QVWebRequest_TB::setBufferSize(unsigned bytes) {
    if (m_begun || !m_easy) return;
    curl_easy_setopt(m_easy.get(), CURLOPT_BUFFERSIZE, static_cast<long>(std::max(bytes, smallestBuffer)));
}

std::string QVWebRequest_TB::prepareRequestBody() {
    std::string body(m_requestBody.text());
    if (body.empty()) m_namedRequestBody.getCombinedString(body);
    return body;
}

int QVWebRequest_TB::beginGetResponse() {
    m_begun = true;
    if (CURL* const easy = m_easy.get()) {
        if (hasBody()) {
            m_body = prepareRequestBody();
            curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(m_body.size()));
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, m_body.data());
        }
        m_headerLines.reset();
        for (const auto& [name, value] : m_requestHeaders) {
            const std::string line = (name + ": " + value).substr(0, longestHeaderLine);
            if (curl_slist* const list = curl_slist_append(m_headerLines.get(), line.c_str())) {
                (void)m_headerLines.release();  // the list's head stays where it is
                m_headerLines.reset(list);
            }
        }
        if (m_headerLines) curl_easy_setopt(easy, CURLOPT_HTTPHEADER, m_headerLines.get());
        if (m_httpDeflate) curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "gzip,deflate");
        curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(m_timeout));
    }
    if (!m_async) return 1;
    m_transferring = true;
    const bool done = succeeded(executePerformFunction());
    if (!done) httpErrorNotify();
    m_transferring = false;  // from here on the owner may destroy this request
    return done ? 1 : 0;
}

IO::Stream* QVWebRequest_TB::getResponse() {
    if (m_async) return nullptr;
    m_response = std::make_unique<IO::BinaryStream>();
    m_transferring = true;
    const bool done = succeeded(executePerformFunction());
    std::unique_ptr<IO::BinaryStream> response = std::move(m_response);
    m_disposable = true;
    m_transferring = false;
    if (!done) return nullptr;
    response->seek(0, IO::SEEK_ORIGIN_BEGIN);
    return response.release();
}

void QVWebRequest_TB::endGetResponse() {
    m_disposable = true;
}

void QVWebRequest_TB::abort() {
    m_disposable = true;
}

void QVWebRequest_TB::close() {
    abort();
}

int QVWebRequest_TB::executePerformFunction() {
    const bool done = transfer();
    m_easy.reset();
    if (!done) return resultFailed;
    if (!m_disposable) {
        sendEvent(WebRequestEvent::completed);
        m_disposable = true;
    }
    return resultOk;
}

bool QVWebRequest_TB::transfer() {
    CURL* const easy = m_easy.get();
    const std::unique_ptr<CURLM, MultiCleanup> multi(easy ? curl_multi_init() : nullptr);
    if (!multi || curl_multi_add_handle(multi.get(), easy) != CURLM_OK) return false;

    int running = 1;
    CURLMcode code = CURLM_OK;
    while (code == CURLM_OK || code == CURLM_CALL_MULTI_PERFORM) {
        code = curl_multi_perform(multi.get(), &running);
        if (code == CURLM_OK && !running) break;
        if (code == CURLM_OK) code = curl_multi_poll(multi.get(), nullptr, 0, pollInterval, nullptr);
    }

    CURLcode result = CURLE_OK;
    int left = 0;
    while (const CURLMsg* const message = curl_multi_info_read(multi.get(), &left)) {
        if (message->msg == CURLMSG_DONE && message->easy_handle == easy) result = message->data.result;
    }
    curl_multi_remove_handle(multi.get(), easy);
    // For libcurl a reply that breaks off within its head is still a reply.
    const bool hasHead = m_responseCode >= firstFinalStatus;
    return code == CURLM_OK && result == CURLE_OK && hasHead;
}

void QVWebRequest_TB::notifyStarted() {
    if (m_started) return;
    m_started = true;
    sendEvent(WebRequestEvent::started);
}

int QVWebRequest_TB::httpErrorNotify() {
    sendEvent(WebRequestEvent::failed);
    m_disposable = true;
    return 1;
}

void QVWebRequest_TB::sendEvent(WebRequestEvent::tagWebRequestEvent event, const void* data,
                                std::size_t length) {
    WebRequestEvent::HttpEventArg arg;
    arg.event = event;
    arg.length = static_cast<std::uint32_t>(length);
    arg.data = static_cast<const std::uint8_t*>(data);
    sendEventToListener(&arg);
}

void QVWebRequest_TB::sendEventToListener(WebRequestEvent::HttpEventArg* arg) {
    std::lock_guard lock(m_listenerMutex);
    WebRequestListener* const listener = m_listener;
    if (m_async && listener) listener->recieveWebRequestEvent(arg->event, this, arg);
}

std::size_t QVWebRequest_TB::curl_write_memory_callback(char* data, std::size_t size, std::size_t count,
                                                        void* self) {
    auto* const request = static_cast<QVWebRequest_TB*>(self);
    const std::size_t length = size * count;
    if (length == 0) return 0;  // an empty body; the end of the transfer reports itself
    if (request->m_async) {
        request->sendEvent(WebRequestEvent::data, data, length);
        return length;
    }
    const auto written = request->m_response->write(data, static_cast<std::uint32_t>(length));
    return written < 0 ? 0 : static_cast<std::size_t>(written);
}

std::size_t QVWebRequest_TB::curl_header_callback(char* data, std::size_t size, std::size_t count,
                                                  void* self) {
    auto* const request = static_cast<QVWebRequest_TB*>(self);
    const std::string line(data, size * count);
    request->notifyStarted();
    if (!line.starts_with('\r') && !line.starts_with('\n')) {
        request->m_responseHeaders.storeCombinedHttpHeader(line.c_str());
        return line.size();
    }
    long status = 0;
    curl_easy_getinfo(request->m_easy.get(), CURLINFO_RESPONSE_CODE, &status);
    request->m_contentLength = request->m_responseHeaders.getInt64("Content-Length", -1);
    request->m_responseCode = static_cast<int>(status);
    request->sendEvent(WebRequestEvent::head);
    return line.size();
}

int QVWebRequest_TB::curl_progress_callback(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    static_cast<QVWebRequest_TB*>(self)->notifyStarted();
    return 0;
}

}  // namespace tamselBase::Net::Impl
