// The two outcomes of a transfer in the second HTTP stack: a response with any status, or an error.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <utility>

class ZJHttpResponse {
public:
    using Headers = std::map<std::string, std::string>;
    static constexpr int kNoStatus = -1;
    static constexpr int kStatusOk = 200;

    ZJHttpResponse(int statusCode, Headers headers, std::string body, int tag)
        : statusCode_(statusCode), headers_(std::move(headers)), body_(std::move(body)), tag_(tag) {}

    int getStatusCode() const { return statusCode_; }
    const Headers& getResponseHeader() const { return headers_; }
    // Both functions return the body as received, without decrypting envelopes.
    const std::string& getResponseBody() const { return body_; }
    std::span<const std::uint8_t> getResponseRawBody() const {
        return {reinterpret_cast<const std::uint8_t*>(body_.data()), body_.size()};
    }
    int getTag() const { return tag_; }

private:
    int statusCode_;
    Headers headers_;
    std::string body_;
    int tag_;
};

enum class HTTP_ERROR { kNone, kSocket, kStatus, kTimeout, kOther };

class ZJHttpError {
public:
    ZJHttpError() = default;
    ZJHttpError(HTTP_ERROR type, std::string message, int tag)
        : type_(type), message_(std::move(message)), tag_(tag) {}
    // Creates an error from a response whose status wasn't accepted.
    ZJHttpError(int statusCode, std::string message, int tag)
        : type_(HTTP_ERROR::kStatus), message_(std::move(message)), tag_(tag), statusCode_(statusCode) {}

    HTTP_ERROR getType() const { return type_; }
    const std::string& getMessage() const { return message_; }
    int getTag() const { return tag_; }
    int getStatusCode() const { return statusCode_; }

private:
    HTTP_ERROR type_ = HTTP_ERROR::kNone;
    std::string message_;
    int tag_ = 0;
    int statusCode_ = ZJHttpResponse::kNoStatus;
};
