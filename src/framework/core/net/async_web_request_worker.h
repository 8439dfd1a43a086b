// A job that performs a web request on the job thread, and the base class for its listeners:
//
//     AsyncWebRequestWorker<Download>::schedule(download, std::move(request), Artillery::METHOD_TAIL);
#pragma once

#include <chrono>
#include <memory>
#include <thread>
#include <utility>

#include "framework/core/net/web_request.h"
#include "framework/core/threading/artillery.h"

namespace tamselBase::Net {

template <class T>
class AsyncWebRequestDelegate {
public:
    virtual ~AsyncWebRequestDelegate() = default;

    // Called on the job thread. Not called if the job is cancelled before it starts.
    virtual void recieveWebRequestEvent(WebRequestEvent::tagWebRequestEvent event, WebRequest* request,
                                        WebRequestEvent::HttpEventArg* arg) {}
};

template <class T>
class AsyncWebRequestWorker : public WebRequest::WebRequestListener, public Threading::ArtilleryDelegate {
public:
    // Queues a request and passes its events to `sink`. The job holds references to `sink` and `subject`
    // until it ends. If these are the last references, the objects are destroyed on the job thread, or on the
    // thread that cancels the job. `sink` can get `subject` back through the request's object identifier.
    static void schedule(std::shared_ptr<T> sink, std::unique_ptr<WebRequest> request,
                         Threading::Artillery::tagMETHOD position, std::shared_ptr<void> subject = nullptr) {
        auto job =
            std::make_unique<AsyncWebRequestWorker>(std::move(sink), std::move(request), std::move(subject));
        Threading::Artillery::init()->schedule(job.release(), position);
    }

    AsyncWebRequestWorker(std::shared_ptr<T> sink, std::unique_ptr<WebRequest> request,
                          std::shared_ptr<void> subject)
        : sink_(std::move(sink)), subject_(std::move(subject)), request_(std::move(request)) {
        if (subject_) request_->setObjectIdentifier(subject_.get());
        request_->setListener(this);
        request_->setAsync(true);
    }

    void recieveWebRequestEvent(WebRequestEvent::tagWebRequestEvent event, WebRequest* request,
                                WebRequestEvent::HttpEventArg* arg) override {
        if (sink_) sink_->recieveWebRequestEvent(event, request, arg);
    }

    void awakeFromArtillery() override { request_->beginGetResponse(); }

    int doneFromArtillery() override {
        while (!request_->isDisposable()) std::this_thread::sleep_for(kPollInterval);
        request_->close();
        sink_.reset();
        return kDeleteMe;
    }

    int cancelFromArtillery() override {
        request_->abort();
        return doneFromArtillery();
    }

private:
    static constexpr std::chrono::seconds kPollInterval{1};
    static constexpr int kDeleteMe = 1;

    std::shared_ptr<T> sink_;
    std::shared_ptr<void> subject_;
    std::unique_ptr<WebRequest> request_;
};

}  // namespace tamselBase::Net
