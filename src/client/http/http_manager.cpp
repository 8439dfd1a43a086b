#include "client/http/http_manager.h"

#include <algorithm>

#include "client/base/plm_data.h"
#include "client/http/http_connection_async.h"
#include "client/http/http_connector_table.h"
#include "client/storage/personal_database.h"
#include "framework/core/io/stream_reading.h"
#include "framework/core/settings/service_settings.h"
#include "framework/media/bridge/app_platform.h"

using namespace tamselBase;

namespace {

constexpr int kRegistrationTimeoutMs = 45000;
constexpr std::size_t kMaxUserAgentLength = 255;

bool goesToPlatform(const std::string& url) {
    return std::ranges::any_of(settings::serviceSettings().platformMarkers, [&](const std::string& marker) {
        return !marker.empty() && url.find(marker) != std::string::npos;
    });
}

void setHeaderUnlessEmpty(Net::WebRequest* request, const char* name, const std::string& value) {
    if (!value.empty()) request->setRequestHeader(name, value.c_str());
}

}  // namespace

HttpConnector* HttpManager::createConnector(std::string_view url, HttpMethod method, std::string_view json) {
    connector = std::make_shared<HttpConnector>(url, method);
    connector->setRequestJSON(json);
    return connector.get();
}

HttpConnector* HttpManager::createAsyncConnector(std::string_view url, HttpMethod method) {
    createConnector(url, method)->isAsync = true;
    return connector.get();
}

void HttpManager::setHttpConnector(HttpConnector* adopted) {
    connector = adopted->shared_from_this();
    const auto lock = HttpConnectorTable::lock();
    connector->resetForResend();
}

void HttpManager::sendQueue(bool atHead) {
    using Threading::Artillery;
    std::unique_ptr<WebRequest> request = createRequest();
    if (goesToPlatform(connector->url))
        setRequestParameters2(request.get());
    else
        setRequestParameters(request.get());
    request->setBufferSize(connector->chunkSize);
    Net::AsyncWebRequestWorker<HttpConnectionAsync>::schedule(
        HttpConnectionAsync::sharedInstance(), std::move(request),
        atHead ? Artillery::METHOD_HEAD : Artillery::METHOD_TAIL,
        std::make_shared<HttpConnectionAsync::Transfer>(connector, connector->latestSend_,
                                                        connector->blank()));
}

void HttpManager::sendJsonQueue(bool atHead) {
    connector->isJson = true;
    sendQueue(atHead);
}

void HttpManager::sendModifiedQueue(std::time_t since) {
    connector->modifiedSince = since;
    sendQueue();
}

std::optional<std::string> HttpManager::sendRequest() {
    const std::unique_ptr<WebRequest> request = createRequest();
    setRequestParameters(request.get());
    request->beginGetResponse();
    const std::unique_ptr<IO::Stream> response(request->getResponse());
    request->endGetResponse();
    if (!response) return std::nullopt;

    connector->httpStatus = request->getResponseCode();
    if (connector->modifiedSince != 0)
        connector->lastModified =
            getTimeModified(request->getResponseHeaders()->getString("Last-Modified", ""));
    if (connector->isSuccess() && connector->checkModified()) IO::appendRest(*response, connector->body);
    connector->decodeResponseBinaryJSON();
    return connector->bodyText();
}

std::optional<std::string> HttpManager::sendJsonRequest() {
    connector->isJson = true;
    return sendRequest();
}

std::optional<std::string> HttpManager::sendModifiedRequest(std::time_t since) {
    connector->modifiedSince = since;
    return sendRequest();
}

std::unique_ptr<Net::WebRequest> HttpManager::createRequest() {
    connector->networkKey = TamselKeyVanto::getNetworkKey();
    return std::unique_ptr<WebRequest>(WebRequest::create(connector->url.c_str(), connector->method));
}

void HttpManager::setRequestParameters(WebRequest* request) {
    PersonalDatabase* const player = PersonalDatabase::getInstance();
    request->setRequestHeader("Connection", "close");
    request->enableHttpDeflate(true);
    request->setRequestHeader("USER-AGENT", getUserAgent().c_str());
    request->setRequestHeader("Locale", plmData::getInstance()->getLocale());
    setHeaderUnlessEmpty(request, "Code", player->getUsercode());
    request->setRequestHeader("Idempotency-Key", connector->idempotencyKey.c_str());
    const bool registers = connector->url.find("/registers") != std::string::npos;
    request->setTimeout(registers ? kRegistrationTimeoutMs : connector->timeoutMs);
    if (connector->isJson) {
        const char* const type = connector->envelopedContentType ? kEnvelopeContentType : kJsonContentType;
        request->setRequestHeader("Content-Type", type);
        request->setRequestHeader("Accept", type);
    }
    if (connector->sessionKeyEnabled) setHeaderUnlessEmpty(request, "X-SESSION", player->getSession());
    if (const auto envelope = connector->convertRequestBinaryJSON()) {
        request->setRequestBody(reinterpret_cast<const std::uint8_t*>(envelope->data()),
                                static_cast<unsigned>(envelope->size()));
    }
}

void HttpManager::setRequestParameters2(WebRequest* request) {
    request->enableHttpDeflate(true);
    request->setTimeout(connector->timeoutMs);
    if (connector->isJson) request->setRequestHeader("Content-Type", kJsonContentType);
    request->setRequestBody(connector->requestJson.c_str());
}

const std::string& HttpManager::getUserAgent() {
    static const std::string user_agent = [] {
        const QVAppPlatform& phone = *QVAppPlatform::instance();
        const std::string version = phone.versionName.empty() ? "0.0.0" : phone.versionName;
        return ("vanto/" + version + " (Android; " + phone.osVersion + "; " + phone.modelName + ")")
            .substr(0, kMaxUserAgentLength);
    }();
    return user_agent;
}

std::time_t HttpManager::getTimeModified(const std::string& text) {
    std::tm fields{};
    return strptime(text.c_str(), "%a, %d %b %Y %H:%M:%S %Z", &fields) ? timegm(&fields) : 0;
}
