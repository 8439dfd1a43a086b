// A part of the game as the server sees it: its tables and its routes. Each folder beside this one holds one
// domain; domains.cpp lists them.
#pragma once

#include <string_view>
#include <vector>

#include "server/frame/call.h"

namespace server {

// Who may call, and how the bodies travel.
enum class RouteKind {
    player,        // needs a live session; envelopes under its key
    visitor,       // envelopes under the session's key where there is one, else under the default key
    newcomer,      // envelopes under the default key
    plain,         // JSON as it is
    download,      // the handler's text is the bytes of a file
    page,          // the handler's text is HTML
    platform,      // JSON as it is, on the publisher's hosts
    platformPage,  // HTML, there
};

struct Route {
    // Runs in one transaction and gives the reply; null stands for "{}". Says no with a Refusal.
    using Handler = Json (*)(Call&);

    std::string_view method;
    std::string_view path;  // "/api/v1/user_cards/{unit}/favorite"; the first route that fits is taken
    Handler handler;
    RouteKind routeKind = RouteKind::player;
};

// For a domain that has a source for each concern.
inline std::vector<Route> joined(std::initializer_list<std::vector<Route>> lists) {
    std::vector<Route> routes;
    for (const std::vector<Route>& list : lists) routes.insert(routes.end(), list.begin(), list.end());
    return routes;
}

struct Domain {
    std::string_view tables = {};  // see Database::extend
    std::vector<Route> routes = {};
    void (*prepare)(World&) = nullptr;        // at each start, when all tables stand
    void (*deleteOldData)(World&) = nullptr;  // after that, unless the disk is full
};

}  // namespace server
