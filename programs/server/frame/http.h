// Requests and responses as they travel, free of the library that carries them.
#pragma once

#include <map>
#include <string>
#include <string_view>

namespace server {

enum Status : int {
    kOk = 200,
    kBadRequest = 400,
    kSignedOut = 401,
    kForbidden = 403,
    kNotFound = 404,
    kTooLarge = 413,
    kTooManyRanges = 416,
    kBanned = 418,
    kRefused = 422,  // by a rule of the game
    kLocked = 423,
    kOutdated = 426,
    kInternalError = 500,
    kUnavailable = 502,  // for a moment: the game asks again
    kMaintenance = 503,
};

struct Request {
    std::string method, host;
    std::string path, query;  // with their escapes
    std::map<std::string, std::string> headers;
    std::string body;
    bool hasNoEnvelope = false;  // from a test's order: there is no envelope around the body

    void setTarget(std::string_view pathAndQuery);
    // Whatever the case of its name; empty when there is none.
    std::string header(std::string_view name) const;
};

struct Response {
    enum class Sent { whole, nothing, headers, half };

    int status = kOk;
    std::string contentType = {}, body = {};
    Sent sent = Sent::whole;  // before the line closes
};

// "a=1&b=x%20y"
std::map<std::string, std::string, std::less<>> fieldsOfQuery(std::string_view query);

// "name:port", alone or in a URL.
struct HostAndPort {
    HostAndPort(std::string_view address, int defaultPort);
    std::string host;
    int port;
};

}  // namespace server
