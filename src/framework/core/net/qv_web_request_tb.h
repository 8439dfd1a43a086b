// The transport behind every WebRequest: one transfer with libcurl, on the thread that asks for the reply.
// Peers are verified against the certificate authority of the service settings.
#pragma once

#include <curl/curl.h>

#include <atomic>
#include <cstddef>
#include <memory>
#include <mutex>
#include <string>

#include "framework/core/net/web_request.h"

namespace tamselBase::IO {
class BinaryStream;
}

namespace tamselBase::Net::Impl {

class QVWebRequest_TB : public WebRequest {
public:
    // Once at start-up, before any request exists.
    static void initializeTB();

    QVWebRequest_TB();
    ~QVWebRequest_TB() override;

    // 0, or 1 when libcurl gives no handle: the transfer then ends in a failure.
    int init(const char* uri) override;
    void rebase() override;
    void setContentType(const char* type) override;
    // At least 2048 bytes; no effect once begun.
    void setBufferSize(unsigned bytes) override;

    int beginGetResponse() override;
    IO::Stream* getResponse() override;
    void endGetResponse() override;
    void abort() override;
    void close() override;
    bool isDisposable() override { return !transferring_ && disposable_; }

private:
    struct EasyCleanup {
        void operator()(CURL* handle) const { curl_easy_cleanup(handle); }
    };
    struct ListCleanup {
        void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    };

    int executePerformFunction();
    bool transfer();
    std::string prepareRequestBody();
    void sendEvent(WebRequestEvent::tagWebRequestEvent event, const void* data = nullptr,
                   std::size_t length = 0);
    void sendEventToListener(WebRequestEvent::HttpEventArg* arg);
    void notifyStarted();
    int httpErrorNotify();

    static std::size_t curl_write_memory_callback(char* data, std::size_t size, std::size_t count,
                                                  void* self);
    static std::size_t curl_header_callback(char* data, std::size_t size, std::size_t count, void* self);
    static int curl_progress_callback(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t);

    std::unique_ptr<CURL, EasyCleanup> easy_;  // until the transfer ends
    std::unique_ptr<curl_slist, ListCleanup> headerLines_;
    std::string body_;
    std::unique_ptr<IO::BinaryStream> response_;  // of a transfer that is not async
    bool begun_ = false;
    bool hasSentStarted_ = false;  // the event was sent
    std::atomic<bool> transferring_ = false;
    std::mutex listenerMutex_;  // held during each call of the listener
    // What the last transfer has to report if it failed.
    WebRequestEvent::tagWebRequestEvent failure_ = WebRequestEvent::failed;
};

}  // namespace tamselBase::Net::Impl
