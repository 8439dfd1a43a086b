// The way of one request: find its route and its player, open the envelope, let the handler work in a
// transaction, seal the reply. May be called from any thread.
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "server/frame/domain.h"

namespace server {

struct Reply {
    // The game opens envelopes only with three statuses; the other replies go as they are.
    Response seal() const;

    int status = kOk;
    Json body = {};
    RouteKind routeKind = RouteKind::plain;
    std::string key = {};  // of the envelope; empty: none
};

class Service {
public:
    // Brings the state up to the domains' tables.
    Service(World& world, const std::vector<Domain>& domains);

    Reply process(const Request& request);

    // What the service makes of a request before any work.
    struct ResolvedRequest {
        const Route* route = nullptr;  // null: nobody knows the path
        Json pathParameters;
        Id player = 0;
        std::string key;
        std::optional<std::string> body;  // nothing for an envelope that does not open
    };
    ResolvedRequest peek(const Request& request);

    // For all else that touches the world: under the lock, in a transaction.
    Json runInTransaction(const std::function<Json(World&)>& action);

private:
    void deleteOldData(const std::vector<Domain>& domains);
    ResolvedRequest receive(const Request& request);
    void checkAccess(const ResolvedRequest& resolved) const;
    Json handle(const Request& request, const ResolvedRequest& resolved);

    std::vector<Route> routes_;
    std::mutex lock_;  // guards the world
    World& world_;
};

}  // namespace server
