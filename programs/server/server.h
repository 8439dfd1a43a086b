// The whole server, put together: answers from when it is made until it goes.
#pragma once

#include <list>
#include <optional>

#include "server/frame/broker.h"
#include "server/frame/files.h"
#include "server/frame/listener.h"
#include "server/frame/probe.h"
#include "server/frame/service.h"
#include "server/options.h"

namespace server {

// Makes the folder of the state, for its owner's eyes only, and gives the file whose lock a running server
// holds.
std::filesystem::path runningLockIn(const std::filesystem::path& state);

class Server {
public:
    // Throws std::runtime_error with one sentence that tells the player what to do.
    Server(const Options& options, const std::vector<Domain>& domains);
    ~Server();

    Service& service() { return *service_; }
    Probe& probe() { return probe_.value(); }     // of a server that takes orders
    Broker& broker() { return broker_.value(); }  // of one that has it

private:
    void openState(const std::filesystem::path& file, bool hadPlayers);
    void startBroker(const Options& options);
    void listen(const Options& options);

    const tamselBase::settings::ServiceSettings settings_;
    FileLock running_;
    std::optional<Database> db_;
    Containers containers_;
    MasterData master_;
    std::optional<World> world_;
    std::optional<Service> service_;
    std::optional<Probe> probe_;
    std::optional<Broker> broker_;
    std::list<Listener> listeners_;
};

}  // namespace server
