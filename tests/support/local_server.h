// The game's server for one test: a process of its own, with ports, state and settings of its own, that ends
// with the test. Link `local_server`.
//
//     LocalServer server;
//     tamselBase::settings::setServiceSettings(server.settings());
//     const LocalServer::Player player = server.makePlayer();
//     server.fail("/api/v1/dashboard", 503);
//     server.inject({.path = "/api/v1/user_cards/*", .effect = Fault::cutBody, .times = 2});
//     ...
//     EXPECT_EQ(server.requests("/api/v1/profile").back().json["profile"]["nickname"], "Alda");
//
// Whatever goes wrong with the server itself is thrown as std::runtime_error. For one thread at a time.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/settings/service_settings.h"
#include "server/frame/faults.h"
#include "server/frame/json.h"
#include "server/frame/switches.h"

using server::Fault;
using server::Switch;

class LocalServer {
public:
    using Json = server::Json;

    enum class Content {
        small,  // the few cards, levels and ranks of small_content.cpp
        game,   // what the target `content` has made
    };
    struct Options {
        Content content = Content::small;
        bool broker = false;
    };

    // Answers as soon as it is made.
    LocalServer();
    explicit LocalServer(Options options);
    ~LocalServer();

    // ---- How to reach it. All stay the same over a restart.
    const tamselBase::settings::ServiceSettings& settings() const;
    std::string settingsFile() const;
    std::string gameUrl(const std::string& path) const;      // on the first host; the path begins with "/"
    std::string platformUrl(const std::string& path) const;  // the same
    std::string stateFolder() const;
    // Containers by type, as the resource list names them. With small content a test may change them.
    std::string downloadsFolder() const;
    // With small content: adds or replaces <type>/<name>, made of these members by their titles.
    void putContainer(const std::string& type, const std::string& name,
                      const std::map<std::string, std::string>& members);

    // ---- Its life. Connections are refused meanwhile. State, clock, switches and the requests seen outlast
    // a restart, faults don't.
    void stop();
    void kill();  // without warning, in the middle of whatever it does
    void start();
    void stopBroker();
    void startBroker();

    // ---- Players.
    struct Player {
        std::string username, password;  // at the platform
        std::string platformSession;
        std::string uuid;  // the platform's user id
        std::string userCode;
        std::int64_t id = 0;              // the user code as a number
        std::string session, networkKey;  // of an open game session
    };
    // Registered and signed in; by default past the tutorial.
    Player makePlayer(const std::string& nickname = "Alda", int tutorialStatus = 5);
    // He has won each quest of the stages up to this one: of the towers, or of the stages of its own kind.
    void winUpTo(const Player& player, std::int64_t stage);

    struct Answer {
        int status = 0;
        Json json;  // null when the body is none
        std::string body;
    };
    // A call in the player's name, past line, envelope, faults and the record of requests. The target is a
    // path with its query. The player's session must be his latest.
    Answer ask(const Player& player, const std::string& method, const std::string& target,
               const Json& body = {});
    // Reads or changes the state directly; gives the rows as objects. Each "?" takes a value.
    Json::Array sql(const std::string& statement, const Json::Array& values = {});

    // ---- Clock and switches.
    void setClock(std::int64_t unixTime);   // where it then stands still
    void shiftClock(std::int64_t seconds);  // standing or running
    void set(Switch which, std::int64_t value = 1);

    // ---- Faults. In a path, "*" stands for any text.
    void inject(const Fault& fault);
    void fail(const std::string& path, int status, int times = 1);
    void answer(const std::string& path, const std::string& body, int times = 1);  // with status 200
    void refuse(const std::string& path, int code, int times = 1);                 // with status 422
    void releaseStalled();
    void clearFaults();  // releases, too

    // ---- What was asked, oldest first.
    struct Request {
        std::string method, host, path, query;
        std::map<std::string, std::string> headers;  // names as they were sent
        bool enveloped = false;
        std::string body;  // opened
        Json json;         // null when the body is none
        int status = 0;    // 0 while it stalls, and when the line was cut before the work
    };
    std::vector<Request> requests(const std::string& path = "*");
    void forgetRequests();
    // "GET /path" of each that no route took. Never forgotten.
    std::vector<std::string> unknownRequests();

    // Any order of programs/server/orders.cpp.
    Json order(const std::string& name, Json details = {});

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};
