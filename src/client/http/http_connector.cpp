#include "client/http/http_connector.h"

#include <algorithm>

#include "client/base/json_writer.h"
#include "client/base/random_key.h"
#include "client/base/rb159.h"
#include "client/http/http_connector_table.h"
#include "framework/core/data/envelope_texts.h"
#include "framework/media/bridge/gl_thread.h"

namespace {

constexpr int kMaxRetryDelay = 10;  // seconds
constexpr std::string_view kEmptyObject = "{}";

}  // namespace

HttpConnector::HttpConnector(std::string_view url, HttpMethod method)
    : url(url), method(method), idempotencyKey(randomKey()) {}

void HttpConnector::setIdentifier(HttpTag tag) {
    if (tag) identifier = tag;
}

bool HttpConnector::setRequestJSON(std::string_view text) {
    if (text.size() < kEmptyObject.size()) return false;
    requestJson = text;
    return true;
}

HttpConnector* HttpConnector::setHttpCallback(Callback callback) {
    httpCallback = callback;
    return this;
}

HttpConnector* HttpConnector::setAsyncCallback(Callback callback) {
    asyncCallback = callback;
    return this;
}

std::optional<std::string> HttpConnector::encodeBinaryJSON(std::string_view text) const {
    if (text.empty() || !networkKey) return std::nullopt;
    return tamselBase::Data::sealEnvelope(networkKey->context, text);
}

std::optional<std::string> HttpConnector::encodeJSON(std::string_view text) const {
    if (text.empty() || !networkKey) return std::nullopt;
    const auto data = tamselBase::Data::RB159(*networkKey).encode(text);
    if (!data) return std::nullopt;
    return JsonWriter().add(skpCharJsonKeyData, *data).add(skpCharJsonKeyEncoded, 1).text();
}

float HttpConnector::getAutoRetryDelay() const {
    return static_cast<float>(std::min(retryCount, kMaxRetryDelay));
}

bool HttpConnector::isCurrentSend(unsigned send) const {
    return send == latestSend_ && !removePending &&
           HttpConnectorTable::findConnector(connectorId).get() == this;
}

void HttpConnector::resetForResend() {
    static_cast<HttpReply&>(*this) = blank();
    inFlight = removePending = false;
    ++latestSend_;
}

void HttpConnector::httpThreadCallfunc() {
    if (httpCallback) httpCallback(this);
}

void HttpConnector::handlerPostGL() {
    if (asyncCallback)
        postToGlThread([self = shared_from_this(), send = latestSend_] { self->handlerCallfunc(send); });
}

void HttpConnector::handlerCallfunc(unsigned send) {
    if (const auto lock = HttpConnectorTable::lock(); !isCurrentSend(send)) return;
    glThreadCallfunc();
}

void HttpConnector::glThreadCallfunc() {
    if (asyncCallback) asyncCallback(this);
}

bool ZQHttpErrorEventHandler::checkErrorsKeyWithConnector(const HttpConnector* connector) {
    return connector && !JSON::getKeys(connector->json()).empty();
}
