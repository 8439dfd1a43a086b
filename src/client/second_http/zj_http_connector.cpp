#include "client/second_http/zj_http_connector.h"

#include <algorithm>
#include <string_view>

#include "client/base/json.h"
#include "client/base/plm_data.h"
#include "client/base/rb159.h"
#include "client/base/tamsel_key_vanto.h"
#include "client/http/http_manager.h"
#include "client/http/url_manager.h"
#include "client/storage/personal_database.h"
#include "framework/core/data/envelope_texts.h"
#include "framework/core/io/stream_reading.h"
#include "framework/core/net/async_web_request_worker.h"
#include "framework/media/bridge/app_platform.h"
#include "framework/media/bridge/gl_thread.h"

using namespace tamselBase;
using Net::WebRequestEvent;

namespace {

constexpr unsigned kTransferBufferBytes = 512 * 1024;
constexpr std::int64_t kMaxReservedBytes = 32 << 20;
constexpr const char* kEmptyPostBody = R"({"_dummy":"1"})";

// True if the URL points to the game server. Comparing the prefix isn't enough, because
// "https://host.elsewhere" and "https://host@elsewhere" lead to other servers.
bool goesToAppHost(std::string_view url) {
    const std::string base = URLManager::getAppHostBaseURL();
    if (!url.starts_with(base)) return false;
    url.remove_prefix(base.size());
    return url.empty() || url.starts_with('/') || url.starts_with('?');
}

// Returns how many bytes to reserve for the body, to avoid repeated reallocation.
std::size_t expectedBytes(Net::WebRequest& request) {
    return std::size_t(std::clamp<std::int64_t>(request.getContentLength(), 0, kMaxReservedBytes));
}

}  // namespace

// A delegate that collects the reply on the job thread. The connector is used only on the GL thread.
class ZJHttpConnector::Transfer : public Net::AsyncWebRequestDelegate<Transfer> {
public:
    Transfer(std::weak_ptr<ZJHttpConnector*> connector, int tag)
        : connector_(std::move(connector)), tag_(tag) {}

    // Reports an error if the job was cancelled, for example by a reset of the game's requests.
    ~Transfer() override {
        if (!ended_) fail(HTTP_ERROR::kOther, "Request failed, unknown error");
    }

    void recieveWebRequestEvent(WebRequestEvent::tagWebRequestEvent event, WebRequest* request,
                                WebRequestEvent::HttpEventArg* arg) override {
        switch (event) {
            case WebRequestEvent::started:
                return;
            case WebRequestEvent::head:
                statusCode_ = request->getResponseCode();
                return;
            case WebRequestEvent::data:
                if (body_.empty()) body_.reserve(expectedBytes(*request));
                body_.append(reinterpret_cast<const char*>(arg->data), arg->length);
                return;
            case WebRequestEvent::completed:
                return complete(*request);
            case WebRequestEvent::failed:
                return fail(HTTP_ERROR::kSocket, "Request failed, socket error");
            case WebRequestEvent::timeOver:
                return fail(HTTP_ERROR::kTimeout, "Request failed, timeout");
        }
    }

private:
    void complete(WebRequest& request) {
        ZJHttpResponse::Headers headers;
        for (const auto& [name, value] : *request.getResponseHeaders()) headers[name] = value;
        invokeCalllback(ZJHttpResponse(statusCode_, std::move(headers), std::move(body_), tag_));
    }

    void fail(HTTP_ERROR type, const char* message) { invokeCalllback(ZJHttpError(type, message, tag_)); }

    void invokeCalllback(ZJHttpResponse response) { post(executeCallbackFunction, std::move(response)); }
    void invokeCalllback(ZJHttpError error) { post(executeErrorCallbackFunction, std::move(error)); }

    template <class Outcome>
    void post(void (*execute)(ZJHttpConnector&, const Outcome&), Outcome outcome) {
        ended_ = true;
        postToGlThread([execute, connector = connector_, outcome = std::move(outcome)] {
            if (const auto address = connector.lock()) execute(**address, outcome);
        });
    }

    // Both functions copy the callback, because calling it may destroy the connector that owns it.
    static void executeCallbackFunction(ZJHttpConnector& connector, const ZJHttpResponse& response) {
        connector.statusCode_ = response.getStatusCode();
        if (const Callback onResponse = connector.onResponse_) onResponse(response);
    }
    static void executeErrorCallbackFunction(ZJHttpConnector& connector, const ZJHttpError& error) {
        if (const ErrorCallback onError = connector.onError_) onError(error);
    }

    const std::weak_ptr<ZJHttpConnector*> connector_;
    const int tag_;
    int statusCode_ = ZJHttpResponse::kNoStatus;
    std::string body_;
    bool ended_ = false;
};

ZJHttpConnector::ZJHttpConnector(std::string url, WebRequest::tagMETHOD method)
    : url_(std::move(url)), method_(method) {
    initializeRequestHeader();
}

ZJHttpConnector::ZJHttpConnector(const ZJHttpConnector& other) : ZJHttpConnector(other.url_, other.method_) {
    requestBody_ = other.requestBody_;
    tag_ = other.tag_;
}

void ZJHttpConnector::initializeRequestHeader() {
    requestHeaders_ = {{"Connection", "close"},
                       {"USER-AGENT", HttpManager::getUserAgent()},
                       {"Locale", plmData::getInstance()->getLocale()},
                       {"Content-Type", HttpManager::kEnvelopeContentType},
                       {"Accept", HttpManager::kEnvelopeContentType}};
    PersonalDatabase* const player = PersonalDatabase::getInstance();
    credentials_ = {{"Code", player->getUsercode()}, {"X-SESSION", player->getSession()}};
    std::erase_if(credentials_, [](const auto& header) { return header.second.empty(); });
}

void ZJHttpConnector::connect() {
    statusCode_ = ZJHttpResponse::kNoStatus;
    responseBody_.clear();
    lifetimeToken_ = std::make_shared<ZJHttpConnector*>(this);

    std::unique_ptr<WebRequest> request = createRequest();
    if (!onResponse_) return sendSynchronously(*request);
    request->setBufferSize(kTransferBufferBytes);
    Net::AsyncWebRequestWorker<Transfer>::schedule(std::make_shared<Transfer>(lifetimeToken_, tag_),
                                                   std::move(request), Threading::Artillery::METHOD_TAIL);
}

std::unique_ptr<Net::WebRequest> ZJHttpConnector::createRequest() {
    std::unique_ptr<WebRequest> request(WebRequest::create(url_.c_str(), method_));
    const auto setHeaders = [&](const ZJHttpResponse::Headers& headers) {
        for (const auto& [name, value] : headers) request->setRequestHeader(name.c_str(), value.c_str());
    };
    setHeaders(requestHeaders_);
    if (goesToAppHost(url_)) setHeaders(credentials_);
    if (method_ == WebRequest::POST && requestBody_.empty()) requestBody_ = kEmptyPostBody;
    request->setRequestBody(requestBody_.c_str());
    request->enableHttpDeflate(true);
    return request;
}

void ZJHttpConnector::sendSynchronously(WebRequest& request) {
    const IO::StreamPointer response(request.beginGetResponse() ? request.getResponse() : nullptr);
    if (response) {
        statusCode_ = request.getResponseCode();
        util::VariableBuffer body;
        IO::appendRest(*response, body);
        responseBody_ = unobfuscated(std::string(body.text().substr(0, body.text().find('\0'))));
    }
    request.endGetResponse();
}

std::string ZJHttpConnector::unobfuscated(std::string text) {
    const JSON::Document wrapper = JSON::parse(text);
    if (!JSON::getBool(wrapper, "encoded")) return text;
    const std::string data = JSON::getString(wrapper, "data");
    const TamselKeyVanto::SharedKey key = TamselKeyVanto::getNetworkKey();
    if (auto payload = Data::openEnvelope(key->context, data)) return std::move(*payload);
    return Data::RB159(*key).decodeText(data).value_or(std::move(text));
}

std::string ZJHttpConnector::createUserAgent() {
    const QVAppPlatform& phone = *QVAppPlatform::instance();
    return "dorvel/21.0.0 (Android; " + phone.osVersion + "; " + phone.modelName + ")";
}
