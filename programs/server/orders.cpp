#include "server/orders.h"

#include <iostream>
#include <map>

#include "server/accounts/accounts.h"
#include "server/frame/sessions.h"
#include "server/players/players.h"
#include "server/publisher/publisher.h"

namespace server {

namespace {

Json makePlayer(World& world, const Json& order) {
    const publisher::Account account = publisher::createGuest(world);
    const std::string uuid = std::to_string(account.userId);
    const Id player = accounts::registerPlayer(world, uuid, 1);
    world.db.run("UPDATE players SET nickname = ? WHERE id = ?", {order["nickname"], player});
    players::reach(world, player, players::TutorialStatus(order["tutorial_status"].integer()));
    const Session session = openSession(world.db, player);
    return {{"username", account.username},
            {"password", account.password},
            {"platform_session", publisher::signIn(world, account.userId)},
            {"uuid", uuid},
            {"id", player},
            {"session", session.id},
            {"key", session.key}};
}

Json ask(Server& server, const Json& order) {
    Request request;
    request.method = order["method"].text();
    request.host = order["host"].text();
    request.setTarget(order["target"].text());
    request.headers["X-SESSION"] = order["session"].text();
    request.body = order["body"].isNull() ? "" : order["body"].dump();
    request.comesOpened = true;
    const Response response = server.service().work(request).seal();
    return {{"status", response.status}, {"body", response.body}};
}

// Those that give nothing give null.
const std::map<std::string, Json (*)(World&, const Json&)> kOrdersToTheWorld{
    {"player", makePlayer},
    {"sql",
     [](World& world, const Json& order) -> Json {
         return world.db.rows(order["sql"].text(), order["values"].items());
     }},
    {"set_clock",
     [](World& world, const Json& order) { return world.clock.standAt(order["time"].integer()), Json(); }},
    {"shift_clock",
     [](World& world, const Json& order) { return world.clock.shift(order["seconds"].integer()), Json(); }},
    {"switch",
     [](World& world, const Json& order) {
         return world.switches.set(order["name"].text(), order["value"].integer()), Json();
     }},
};

const std::map<std::string, Json (*)(Server&, const Json&)> kOrdersToTheServer{
    {"ask", ask},
    {"news", [](Server& server, const Json&) { return server.probe().takeNews(); }},
    {"fault",
     [](Server& server, const Json& order) { return server.probe().inject(Fault::fromJson(order)), Json(); }},
    {"clear_faults", [](Server& server, const Json&) { return server.probe().clearFaults(), Json(); }},
    {"release", [](Server& server, const Json&) { return server.probe().releaseStalled(), Json(); }},
    {"stop_broker", [](Server& server, const Json&) { return server.broker().stop(), Json(); }},
    {"start_broker", [](Server& server, const Json&) { return server.broker().start(), Json(); }},
};

Json obey(Server& server, const Json& order) try {
    const std::string& name = order["order"].text();
    if (const auto found = kOrdersToTheServer.find(name); found != kOrdersToTheServer.end())
        return {{"result", found->second(server, order)}};
    if (const auto found = kOrdersToTheWorld.find(name); found != kOrdersToTheWorld.end())
        return {
            {"result", server.service().within([&](World& world) { return found->second(world, order); })}};
    return {{"error", "there is no order \"" + name + "\""}};
} catch (const std::exception& error) {
    return {{"error", error.what()}};
}

}  // namespace

void obeyOrders(Server& server) {
    std::cout << Json{{"result", "ready"}} << std::endl;
    for (std::string line; std::getline(std::cin, line);)
        std::cout << obey(server, Json::parse(line).value_or(Json())) << std::endl;
}

}  // namespace server
