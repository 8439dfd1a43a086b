// The requests of the second HTTP stack by their tags: repeats them, and decides from status and handling
// whether one ends with a delegate, waits for a popup or is dropped. Without a communication layer, and the
// game has none, a request that needs a popup is dropped without a word. GL thread.
//
//     const int tag = agent.createGetRequest(url);
//     agent.setDefaultStatusCodeErrorHandlingType(tag, HTTPERROR_HANDLING_TYPE::kError);
//     agent.startRequest(tag, onSuccess, onError, 2);
#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "client/second_http/zj_communication_layer.h"
#include "client/second_http/zj_http_connector.h"

// What a request does that has failed. Any other value counts as kError.
enum class HTTPERROR_HANDLING_TYPE {
    kPopupRetryOrError,
    kPopupRetry,
    kPopupInitialScene,
    kPopupError,
    kError,         // ends with the error delegate
    kInitialScene,  // is dropped, and the layer is sent to the first scene
};

class ZJHttpAgent {
public:
    // Each gets the request's copy of the user data, or null. It may create, start and abandon requests.
    template <class Outcome>
    using Delegate = std::function<void(ZJHttpAgent& agent, void* userData, Outcome outcome)>;
    using SuccessDelegate = Delegate<const ZJHttpResponse&>;
    using ErrorDelegate = Delegate<const ZJHttpError&>;
    using ResultDelegate = Delegate<POPUP_BUTTON_TYPE>;
    using StatusCodeFilter = bool (*)(int statusCode);

    static ZJHttpAgent* getInstance();

    // Each gives the tag; nothing is sent yet.
    int createGetRequest(const std::string& url, const void* userData = nullptr, std::size_t size = 0);
    int createDeleteRequest(const std::string& url, const void* userData = nullptr, std::size_t size = 0);
    int createPostRequest(const std::string& url, const std::string& body, const void* userData = nullptr,
                          std::size_t size = 0);

    // Until told otherwise: 200 succeeds, 401 is kInitialScene, 503 and a failed line are kPopupRetry, every
    // other status is kPopupError.
    void setStatusCodeFilter(int tag, StatusCodeFilter filter);
    void setStatusCodeErrorHandlingType(int tag, int statusCode, HTTPERROR_HANDLING_TYPE type);
    void setDefaultStatusCodeErrorHandlingType(int tag, HTTPERROR_HANDLING_TYPE type);
    void setCommunicationErrorHandlingType(int tag, HTTPERROR_HANDLING_TYPE type);
    static bool statusCodeFilter200(int statusCode) { return statusCode == ZJHttpResponse::kStatusOk; }

    // Retries follow a failed line at once, never a status. False for a request that has ended.
    bool startRequest(int tag, SuccessDelegate onSuccess, ErrorDelegate onError, int retries);
    // Whether a delegate may still come.
    bool isPending(int tag) const;
    // For a caller that goes away: no delegate of this request is called any more.
    void abandon(int tag);

    // Only inside a delegate of that request, which then waits for the popup. Its retry button repeats it.
    void showResultPopup(int tag, const std::string& firstText, const std::string& secondText, int buttons,
                         ResultDelegate onResult);
    // For a reply that its receiver can't use. No layer has such a popup.
    void showUnexpectedErrorPopup(int tag) {}

    // The layer shows that it communicates while any is open. Gives their number.
    int beginTransactions();
    void endTransactions();

    // Not owned. When a layer goes, so do the waiting popups and the delegates of all requests.
    void setCommunicationLayer(ZJCommunicationLayer* layer);
    void unsetCommunicationLayer(ZJCommunicationLayer* layer);
    void goInitializeScene();

private:
    struct Request;
    using Requests = std::map<int, std::shared_ptr<Request>>;
    enum class Popup { kCommunicationError, kResponseError, kResult };

    ZJHttpAgent() = default;
    int createRequest(const std::string& url, ZJHttpConnector::WebRequest::tagMETHOD method,
                      const void* userData, std::size_t size);
    Request* findActive(int tag) const;
    void connect(Request& request);
    void retryRequest(Request& request);
    void asyncResponseCallback(const ZJHttpResponse& response);
    void asyncErrorCallback(const ZJHttpError& error);
    void handleFailure(Request& request, Popup popup, const ZJHttpError& error);
    void finishRequest(int tag, const std::function<void(Request&)>& callDelegate);
    void finishErrorRequest(int tag);
    void terminateRequest(int tag, bool goInitialScene);

    void queuePopup(std::shared_ptr<Request> request);
    void updatePopupQueue();
    void popupClosed(POPUP_BUTTON_TYPE button);
    static std::string parseErrorResponse(const std::string& body);

    int nextTag_ = 0;
    int openTransactions_ = 0;
    ZJCommunicationLayer* layer_ = nullptr;
    Requests active_;
    Requests finishing_;                               // while their delegate runs
    std::deque<std::shared_ptr<Request>> popupQueue_;  // the first is on the screen
};
