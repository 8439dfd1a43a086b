// What came back for one request to the game's API: status, body, and the result code on which scenes act.
// A transfer fills one of its own on the job thread and hands it to its HttpConnector when it ends.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "client/base/json.h"
#include "client/base/tamsel_key_vanto.h"
#include "framework/core/util/variable_buffer.h"

// Error dialogs show these numbers.
enum class HttpResult : std::uint32_t {
    None = 0,
    Success = 1,      // 200
    Maintenance = 2,  // 503
    Locked = 3,       // 423; the body has a message
    Other = 4,        // every status that is not named here
    SocketError = 5,
    Timeout = 6,
    Unauthorized = 7,  // 401: the session is over
    Forbidden = 8,     // 403
    ServerError = 9,   // 500
    BadRequest = 10,   // 400
    Barred = 11,       // 418: the account is barred
    NotFound = 12,     // 404
    TooOld = 13,       // 426: the client is too old
    Refused = 14,      // 422; the body says why
    Retryable = 15,    // no status leads here
    TooLarge = 16,     // 413, or a body that outgrew its cap
};

class HttpReply {
public:
    static constexpr int kStatusOk = 200;
    static constexpr int kStatusTooLarge = 413;
    static constexpr int kStatusRefused = 422;

    static constexpr const char* skpCharJsonKeyData = "data";
    static constexpr const char* skpCharJsonKeyEncoded = "encoded";
    static constexpr const char* skpCharJsonKeyErrors = "errors";
    static constexpr const char* skpCharJsonKeyErrorsCode = "code";
    static constexpr const char* skpCharJsonKeyErrorsMessage = "message";

    // ---- Reading it

    // The body's tree, null when it is no JSON. The job thread has parsed it; it stands until the connector
    // is sent again or dies.
    JSON::Value json() const;
    const char* bodyText() const { return body.text().data(); }
    // Status 200, and the connection held to the end.
    bool isSuccess() const;
    bool isAutoRetryError() const;
    // The server's number for its refusal, or -1.
    int getErrorResponseCode() const;

    // ---- Filling it

    // Drops the chunk, and all after it, once the body is over its cap.
    void append(const void* chunk, std::size_t length);
    bool isBodyBufferDepletion() const;
    // The whole body is there: result code, envelope, tree.
    void complete();
    // As if this had come out of an envelope.
    void setBody(std::string_view payload);

    // Both replace the body of a JSON request by what it holds, or leave it as it came. The first opens an
    // envelope, the second {"data": envelope, "encoded": "1"}.
    bool decodeResponseBinaryJSON();
    bool decodeResponseJSON();

    HttpResult resultCode = HttpResult::None;
    int httpStatus = 0;
    // Once its envelope is opened it ends with a zero byte, which its size counts.
    tamselBase::util::VariableBuffer body;

    // Taken from the request: a JSON request gets a JSON reply, which opens under the key that sealed it.
    bool isJson = false;
    TamselKeyVanto::SharedKey networkKey;

protected:
    // An empty reply to the same request.
    HttpReply blank() const;

private:
    bool open(std::string_view envelope);

    mutable std::optional<JSON::Document> tree_;  // nothing until the body was parsed
};
