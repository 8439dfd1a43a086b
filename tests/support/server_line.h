// Asks the server as a game does: over TLS that trusts the settings' authority, with envelopes.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "support/local_server.h"

struct Heard {
    bool arrived = false;  // whole
    int status = 0;
    std::string bytes;
    bool enveloped = false;
    server::Json json;

    int errorCode() const { return int(json["errors"]["code"].integer()); }
};

struct ServerLine {
    using Json = server::Json;

    // With the default key and no session.
    explicit ServerLine(const tamselBase::settings::ServiceSettings& settings);
    explicit ServerLine(const LocalServer& server) : ServerLine(server.settings()) {}
    ServerLine(const LocalServer& server, const LocalServer::Player& player);

    Heard get(const std::string& target) const { return game("GET", target); }
    Heard post(const std::string& target, const Json& body = {}) const { return game("POST", target, body); }
    Heard put(const std::string& target, const Json& body = {}) const { return game("PUT", target, body); }
    Heard game(const std::string& method, const std::string& target, const Json& body = {}) const;
    Heard platform(const std::string& path, const Json& body) const;
    // Without a body there is no length either.
    Heard send(const std::string& method, const std::string& url,
               const std::optional<std::string>& body = {}) const;

    // Takes session and key from the reply, when it is one of 200.
    Heard openSession(const std::string& uuid, const std::string& platformSession);

    const tamselBase::settings::ServiceSettings& settings;
    std::string session, key;
    std::vector<std::string> headers;
};
