#include "client/second_http/zj_http_agent.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "client/base/json.h"

using enum HTTPERROR_HANDLING_TYPE;
using WebRequest = ZJHttpConnector::WebRequest;

namespace {

constexpr int kStatusUnauthorized = 401;
constexpr int kStatusUnavailable = 503;
constexpr int kRetriesAfterPopup = 1;

// Returns the buttons of the popup, or 0 if this type of handling doesn't show a popup.
int buttonsOf(HTTPERROR_HANDLING_TYPE handling) {
    switch (handling) {
        case kPopupRetryOrError:
            return kPopupButtonRetry | kPopupButtonCancel;
        case kPopupRetry:
            return kPopupButtonRetry;
        case kPopupInitialScene:
        case kPopupError:
            return kPopupButtonOk;
        default:
            return 0;
    }
}

}  // namespace

struct ZJHttpAgent::Request {
    void* data() { return userData.empty() ? nullptr : userData.data(); }
    void dropDelegates() {
        onSuccess = nullptr;
        onError = nullptr;
        onResult = nullptr;
    }
    // Returns how the request's last error should be handled.
    HTTPERROR_HANDLING_TYPE handling() const {
        if (popup == Popup::kCommunicationError) return communicationHandling;
        const auto own = statusHandling.find(lastError.getStatusCode());
        return own == statusHandling.end() ? defaultStatusHandling : own->second;
    }

    int tag = 0;
    std::unique_ptr<ZJHttpConnector> connector;
    std::vector<std::byte> userData;
    SuccessDelegate onSuccess;
    ErrorDelegate onError;
    ResultDelegate onResult;

    StatusCodeFilter succeeds = statusCodeFilter200;
    std::map<int, HTTPERROR_HANDLING_TYPE> statusHandling{{kStatusUnauthorized, kInitialScene},
                                                          {kStatusUnavailable, kPopupRetry}};
    HTTPERROR_HANDLING_TYPE defaultStatusHandling = kPopupError;
    HTTPERROR_HANDLING_TYPE communicationHandling = kPopupRetry;
    int retriesLeft = 0;
    ZJHttpError lastError;

    Popup popup = Popup::kCommunicationError;
    // Used only for result popups.
    std::string firstText, secondText;
    int buttons = kPopupButtonOk;
};

ZJHttpAgent* ZJHttpAgent::getInstance() {
    static auto* const instance = new ZJHttpAgent;
    return instance;
}

// ---- Creating and sending requests

int ZJHttpAgent::createGetRequest(const std::string& url, const void* userData, std::size_t size) {
    return createRequest(url, WebRequest::GET, userData, size);
}

int ZJHttpAgent::createDeleteRequest(const std::string& url, const void* userData, std::size_t size) {
    return createRequest(url, WebRequest::DELETE, userData, size);
}

int ZJHttpAgent::createPostRequest(const std::string& url, const std::string& body, const void* userData,
                                   std::size_t size) {
    const int tag = createRequest(url, WebRequest::POST, userData, size);
    findActive(tag)->connector->setRequestBody(body);
    return tag;
}

int ZJHttpAgent::createRequest(const std::string& url, WebRequest::tagMETHOD method, const void* userData,
                               std::size_t size) {
    const int tag = nextTag_;
    nextTag_ = tag < std::numeric_limits<int>::max() ? tag + 1 : 0;

    auto request = std::make_shared<Request>();
    request->tag = tag;
    request->connector = std::make_unique<ZJHttpConnector>(url, method);
    request->connector->setTag(tag);
    if (const auto* const bytes = static_cast<const std::byte*>(userData))
        request->userData.assign(bytes, bytes + size);
    active_[tag] = std::move(request);
    return tag;
}

ZJHttpAgent::Request* ZJHttpAgent::findActive(int tag) const {
    const auto found = active_.find(tag);
    return found == active_.end() ? nullptr : found->second.get();
}

void ZJHttpAgent::setStatusCodeFilter(int tag, StatusCodeFilter filter) {
    if (Request* const request = findActive(tag)) request->succeeds = filter;
}

void ZJHttpAgent::setStatusCodeErrorHandlingType(int tag, int statusCode, HTTPERROR_HANDLING_TYPE type) {
    if (Request* const request = findActive(tag)) request->statusHandling[statusCode] = type;
}

void ZJHttpAgent::setDefaultStatusCodeErrorHandlingType(int tag, HTTPERROR_HANDLING_TYPE type) {
    if (Request* const request = findActive(tag)) request->defaultStatusHandling = type;
}

void ZJHttpAgent::setCommunicationErrorHandlingType(int tag, HTTPERROR_HANDLING_TYPE type) {
    if (Request* const request = findActive(tag)) request->communicationHandling = type;
}

bool ZJHttpAgent::startRequest(int tag, SuccessDelegate onSuccess, ErrorDelegate onError, int retries) {
    Request* const request = findActive(tag);
    if (!request) return false;
    request->onSuccess = std::move(onSuccess);
    request->onError = std::move(onError);
    request->retriesLeft = retries;
    connect(*request);
    return true;
}

void ZJHttpAgent::connect(Request& request) {
    request.connector->setAsyncCallback(std::bind_front(&ZJHttpAgent::asyncResponseCallback, this));
    request.connector->setAsyncErrorCallback(std::bind_front(&ZJHttpAgent::asyncErrorCallback, this));
    request.connector->connect();
}

void ZJHttpAgent::retryRequest(Request& request) {
    request.connector = std::make_unique<ZJHttpConnector>(*request.connector);
    connect(request);
}

bool ZJHttpAgent::isPending(int tag) const {
    const auto hasTag = [tag](const auto& request) { return request->tag == tag; };
    return active_.contains(tag) || std::ranges::any_of(popupQueue_, hasTag);
}

void ZJHttpAgent::abandon(int tag) {
    terminateRequest(tag, false);
    for (const auto& request : popupQueue_)
        if (request->tag == tag) request->dropDelegates();
}

// ---- Handling results

void ZJHttpAgent::asyncResponseCallback(const ZJHttpResponse& response) {
    Request* const request = findActive(response.getTag());
    if (!request) return;
    if (!request->succeeds(response.getStatusCode())) {
        return handleFailure(*request, Popup::kResponseError,
                             {response.getStatusCode(), response.getResponseBody(), request->tag});
    }
    finishRequest(request->tag, [&](Request& done) {
        if (done.onSuccess) done.onSuccess(*this, done.data(), response);
    });
}

void ZJHttpAgent::asyncErrorCallback(const ZJHttpError& error) {
    Request* const request = findActive(error.getTag());
    if (!request) return;
    if (request->retriesLeft <= 0) return handleFailure(*request, Popup::kCommunicationError, error);
    --request->retriesLeft;
    retryRequest(*request);
}

void ZJHttpAgent::handleFailure(Request& request, Popup popup, const ZJHttpError& error) {
    request.popup = popup;
    request.lastError = error;
    if (buttonsOf(request.handling()))
        queuePopup(std::move(active_.extract(request.tag).mapped()));
    else if (request.handling() == kInitialScene)
        terminateRequest(request.tag, true);
    else
        finishErrorRequest(request.tag);
}

void ZJHttpAgent::finishRequest(int tag, const std::function<void(Request&)>& callDelegate) {
    // Keep the request alive during the call, because the agent may drop it while its delegate is still
    // running.
    const std::shared_ptr<Request> request = std::move(active_.extract(tag).mapped());
    finishing_[tag] = request;
    callDelegate(*request);
    finishing_.erase(tag);
}

void ZJHttpAgent::finishErrorRequest(int tag) {
    finishRequest(tag, [this](Request& done) {
        if (done.onError) done.onError(*this, done.data(), done.lastError);
    });
}

void ZJHttpAgent::terminateRequest(int tag, bool goInitialScene) {
    active_.erase(tag);
    if (goInitialScene) goInitializeScene();
}

// ---- Popups

void ZJHttpAgent::showResultPopup(int tag, const std::string& firstText, const std::string& secondText,
                                  int buttons, ResultDelegate onResult) {
    auto found = finishing_.extract(tag);
    if (!found) return;
    Request& request = *found.mapped();
    request.popup = Popup::kResult;
    request.firstText = firstText;
    request.secondText = secondText;
    request.buttons = buttons;
    request.onResult = std::move(onResult);
    queuePopup(std::move(found.mapped()));
}

void ZJHttpAgent::queuePopup(std::shared_ptr<Request> request) {
    popupQueue_.push_back(std::move(request));
    if (popupQueue_.size() == 1) updatePopupQueue();
}

void ZJHttpAgent::updatePopupQueue() {
    if (!layer_) popupQueue_.clear();
    if (popupQueue_.empty()) return;
    const std::shared_ptr<Request> request = popupQueue_.front();
    const ZJHttpError& error = request->lastError;
    const ZJCommunicationLayer::Closing closing = std::bind_front(&ZJHttpAgent::popupClosed, this);
    switch (request->popup) {
        case Popup::kCommunicationError:
            return layer_->showCommunicationErrorPopup(buttonsOf(request->handling()), closing);
        case Popup::kResponseError:
            return layer_->showResponseErrorPopup(buttonsOf(request->handling()), error.getStatusCode(),
                                                  parseErrorResponse(error.getMessage()), "", closing);
        case Popup::kResult:
            return layer_->showResultPopup(request->buttons, request->firstText, request->secondText,
                                           closing);
    }
}

std::string ZJHttpAgent::parseErrorResponse(const std::string& body) {
    const JSON::Document reply = JSON::parse(body);
    if (!reply) return "";
    const std::string code = JSON::getString(reply, "error/code");
    return code.empty() ? "0" : code;
}

void ZJHttpAgent::popupClosed(POPUP_BUTTON_TYPE button) {
    if (popupQueue_.empty()) return;
    const std::shared_ptr<Request> request = std::move(popupQueue_.front());
    popupQueue_.pop_front();
    // Check this before calling a delegate. If the delegate adds a popup to an empty queue, the popup is
    // shown immediately and must not be shown again below.
    const bool othersWait = !popupQueue_.empty();

    const bool isResult = request->popup == Popup::kResult;
    if (button == kPopupButtonRetry || (!isResult && request->handling() == kPopupRetry)) {
        active_[request->tag] = request;
        request->retriesLeft = kRetriesAfterPopup;
        retryRequest(*request);
    } else if (isResult) {
        if (request->onResult) request->onResult(*this, request->data(), button);
    } else if (request->handling() == kPopupInitialScene) {
        goInitializeScene();
    } else {
        active_[request->tag] = request;
        finishErrorRequest(request->tag);
    }
    if (othersWait) updatePopupQueue();
}

// ---- The layer

int ZJHttpAgent::beginTransactions() {
    if (openTransactions_ == 0 && layer_) layer_->showCommunicatingPopup(ZJCommunicationLayer::DEFAULT_DELAY);
    return ++openTransactions_;
}

void ZJHttpAgent::endTransactions() {
    openTransactions_ = std::max(openTransactions_ - 1, 0);
    if (openTransactions_ == 0 && layer_) layer_->closeCommunicatingPopup(true);
}

void ZJHttpAgent::setCommunicationLayer(ZJCommunicationLayer* layer) {
    unsetCommunicationLayer(layer_);
    openTransactions_ = 0;
    layer_ = layer;
}

void ZJHttpAgent::unsetCommunicationLayer(ZJCommunicationLayer* layer) {
    if (!layer || layer != layer_) return;
    layer_ = nullptr;
    for (const auto& [tag, request] : active_) request->dropDelegates();
    popupQueue_.clear();
    openTransactions_ = 0;
}

void ZJHttpAgent::goInitializeScene() {
    ZJCommunicationLayer* const layer = layer_;
    if (!layer) return;
    unsetCommunicationLayer(layer);
    layer->goInitializeScene();
}
