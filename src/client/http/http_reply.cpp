#include "client/http/http_reply.h"

#include <utility>

#include "framework/core/data/envelope_texts.h"

namespace {

constexpr std::size_t kMebibyte = 1024 * 1024;
constexpr std::size_t kJsonBodyCap = 4 * kMebibyte;
constexpr std::size_t kOtherBodyCap = 8 * kMebibyte;
constexpr int kNoErrorCode = -1;

constexpr std::pair<int, HttpResult> kResultsByStatus[] = {
    {200, HttpResult::Success},   {400, HttpResult::BadRequest},  {401, HttpResult::Unauthorized},
    {403, HttpResult::Forbidden}, {404, HttpResult::NotFound},    {413, HttpResult::TooLarge},
    {418, HttpResult::Barred},    {422, HttpResult::Refused},     {423, HttpResult::Locked},
    {426, HttpResult::TooOld},    {500, HttpResult::ServerError}, {503, HttpResult::Maintenance},
};

HttpResult resultOf(int status) {
    for (const auto& [known, result] : kResultsByStatus)
        if (known == status) return result;
    return HttpResult::Other;
}

bool comesInEnvelope(HttpResult result) {
    return result == HttpResult::Success || result == HttpResult::Refused || result == HttpResult::Locked;
}

}  // namespace

JSON::Value HttpReply::json() const {
    if (!tree_) tree_ = JSON::parse(bodyText());
    return tree_->root();
}

bool HttpReply::isSuccess() const {
    // Synchronous requests have no result code.
    return httpStatus == kStatusOk && (resultCode == HttpResult::Success || resultCode == HttpResult::None);
}

bool HttpReply::isAutoRetryError() const {
    return resultCode == HttpResult::Other || resultCode == HttpResult::SocketError ||
           resultCode == HttpResult::Timeout || resultCode == HttpResult::Retryable;
}

int HttpReply::getErrorResponseCode() const {
    return JSON::getInteger32(JSON::getObject(json(), skpCharJsonKeyErrors), skpCharJsonKeyErrorsCode,
                              kNoErrorCode);
}

void HttpReply::append(const void* chunk, std::size_t length) {
    if (isBodyBufferDepletion()) httpStatus = kStatusTooLarge;
    if (httpStatus == kStatusTooLarge) return;
    body.append(chunk, length);
    tree_.reset();
}

bool HttpReply::isBodyBufferDepletion() const {
    return body.size() > (isJson ? kJsonBodyCap : kOtherBodyCap);
}

void HttpReply::complete() {
    resultCode = resultOf(httpStatus);
    if (comesInEnvelope(resultCode)) decodeResponseBinaryJSON();
    if (isJson) json();
}

void HttpReply::setBody(std::string_view payload) {
    tamselBase::util::VariableBuffer opened(payload.size() + 1);
    opened.append(payload.data(), payload.size());
    opened.append('\0');
    body = std::move(opened);
    tree_.reset();
}

bool HttpReply::decodeResponseBinaryJSON() {
    return isJson && open(body.text());
}

bool HttpReply::decodeResponseJSON() {
    if (!isJson) return false;
    const std::string encoded = JSON::getString(json(), skpCharJsonKeyEncoded);
    if (encoded == "false" || JSON::parse(encoded).result() != JSON::Result::Ok) return false;
    return open(JSON::getString(json(), skpCharJsonKeyData));
}

bool HttpReply::open(std::string_view envelope) {
    if (!networkKey) return false;
    const auto payload = tamselBase::Data::openEnvelope(networkKey->context, envelope);
    if (payload) setBody(*payload);
    return payload.has_value();
}

HttpReply HttpReply::blank() const {
    HttpReply reply;
    reply.isJson = isJson;
    reply.networkKey = networkKey;
    return reply;
}
