#include "server/frame/service.h"

#include <algorithm>

#include "server/frame/answers.h"
#include "server/frame/files.h"
#include "server/frame/secrets.h"
#include "server/frame/sessions.h"

namespace server {

namespace {

bool isEnveloped(Manner manner) {
    return manner == Manner::player || manner == Manner::visitor || manner == Manner::newcomer;
}

bool isOfPlatform(Manner manner) {
    return manner == Manner::platform || manner == Manner::platformPage;
}

bool isPage(Manner manner) {
    return manner == Manner::page || manner == Manner::platformPage;
}

// The texts in the places of the pattern's "{name}"s; nothing when the path does not fit.
std::optional<Json> placesIn(std::string_view path, std::string_view pattern) {
    Json places;
    for (std::size_t brace; (brace = pattern.find('{')) != std::string_view::npos;) {
        if (!path.starts_with(pattern.substr(0, brace))) return std::nullopt;
        path.remove_prefix(brace);
        const std::string_view piece = path.substr(0, path.find('/'));
        if (piece.empty()) return std::nullopt;
        const std::size_t end = pattern.find('}', brace);
        places.set(pattern.substr(brace + 1, end - brace - 1), piece);
        path.remove_prefix(piece.size());
        pattern.remove_prefix(end + 1);
    }
    return path == pattern ? std::optional(std::move(places)) : std::nullopt;
}

// Fit for the log.
std::string nameOf(const Request& request) {
    std::string name = request.method + " " + request.path;
    std::ranges::replace_if(
        name, [](char letter) { return letter < ' ' || letter > '~'; }, '?');
    return name;
}

}  // namespace

Response Reply::seal() const {
    if (body.isText() && isPage(manner)) return {status, "text/html; charset=utf-8", body.text()};
    if (body.isText() && manner == Manner::download) return {status, "application/octet-stream", body.text()};
    const std::string text = body.isText() ? body.text() : body.isNull() ? "{}" : body.dump();
    if (key.empty() || (status != kOk && status != kRefused && status != kLocked))
        return {status, "application/json", text};
    return {status, "kattapq159/x-qv-json", sealed(text, key)};
}

Service::Service(World& world, const std::vector<Domain>& domains) : world_(world) {
    std::string schema = std::string(kSessionTables) + std::string(kAnswerTables);
    for (const Domain& domain : domains) {
        schema += domain.tables;
        routes_.insert(routes_.end(), domain.routes.begin(), domain.routes.end());
    }
    Database::Transaction transaction(world.db);
    world.db.extend(schema);
    for (const Domain& domain : domains)
        if (domain.prepare) domain.prepare(world);
    transaction.commit();
    tidyUp(domains);
}

// To delete takes room on the disk, too: what is old must not keep a server from its players.
void Service::tidyUp(const std::vector<Domain>& domains) try {
    Database::Transaction transaction(world_.db);
    for (const Domain& domain : domains)
        if (domain.tidyUp) domain.tidyUp(world_);
    transaction.commit();
} catch (const Database::Unavailable& error) {
    logLine(std::string("what is old stays for now: ") + error.what());
}

Reply Service::work(const Request& request) {
    const std::lock_guard lock(lock_);
    Reply reply;
    const auto fail = [&](Status status, const std::exception& error) {
        logLine(nameOf(request) + " failed: " + error.what());
        reply.status = status;
        reply.body = Refusal::withStatus(status, "The server has failed.").body;
    };
    try {
        const Arrival arrival = receive(request);
        if (!arrival.route) {
            logLine("unknown request: " + nameOf(request));
            throw Refusal::withStatus(kNotFound, "There is no such path.");
        }
        reply.manner = arrival.route->manner;
        reply.key = arrival.key;
        admit(arrival);
        reply.body = handle(request, arrival);
    } catch (const Refusal& refusal) {
        if (refusal.status == kBadRequest) logLine(nameOf(request) + ": " + refusal.body["message"].text());
        reply.status = refusal.status;
        reply.body = refusal.body;
    } catch (const Database::Unavailable& error) {
        fail(kUnavailable, error);
    } catch (const std::exception& error) {
        fail(kBroken, error);
    }
    return reply;
}

Service::Arrival Service::peek(const Request& request) {
    const std::lock_guard lock(lock_);
    return receive(request);
}

Json Service::within(const std::function<Json(World&)>& action) {
    const std::lock_guard lock(lock_);
    Database::Transaction transaction(world_.db);
    Json result = action(world_);
    transaction.commit();
    return result;
}

Service::Arrival Service::receive(const Request& request) {
    Arrival arrival;
    const bool toPlatform = std::ranges::any_of(
        world_.settings.platformMarkers,
        [&](const std::string& marker) { return request.host.find(marker) != std::string::npos; });
    for (const Route& route : routes_) {
        if (route.method != request.method || isOfPlatform(route.manner) != toPlatform) continue;
        if (std::optional<Json> places = placesIn(request.path, route.path)) {
            arrival.route = &route;
            arrival.places = std::move(*places);
            break;
        }
    }

    const std::optional<Session> session = findSession(world_.db, request.header("X-SESSION"));
    if (session) arrival.player = session->player;
    // A path that nobody knows yet is taken for a player's, so that a test can stand in for its handler.
    const Manner manner = arrival.route ? arrival.route->manner
                          : toPlatform  ? Manner::platform
                                        : Manner::player;
    if (isEnveloped(manner) && !request.comesOpened)
        arrival.key = session && manner != Manner::newcomer ? session->key : world_.settings.key("network");

    if (arrival.key.empty() || request.body.empty())
        arrival.body = request.body;
    else
        arrival.body = opened(request.body, arrival.key);
    return arrival;
}

void Service::admit(const Arrival& arrival) const {
    const Manner manner = arrival.route->manner;
    const Switches& switches = world_.switches;
    if (switches.isOn(Switch::maintenance) && (isEnveloped(manner) || manner == Manner::plain))
        throw Refusal::withStatus(kMaintenance, "The service is under maintenance.");
    if (switches.isOn(Switch::outdated) && isEnveloped(manner))
        throw Refusal::withStatus(kOutdated, "This version of the game is too old.");
    if (manner == Manner::player && !arrival.player)
        throw Refusal::withStatus(kSignedOut, "The session has ended.");
    if (manner == Manner::player && switches.isOn(Switch::banned))
        throw Refusal::withStatus(kBanned, "The account is suspended.");
    if (!arrival.body) throw Refusal::withStatus(kBadRequest, "The envelope does not open.");
}

Json Service::handle(const Request& request, const Arrival& arrival) {
    const Route& route = *arrival.route;
    const bool isOfPlayer = route.manner == Manner::player;
    std::optional<Json> body =
        arrival.body->empty() || isPage(route.manner) ? Json() : Json::parse(*arrival.body);
    if (!body) throw Refusal::withStatus(kBadRequest, "The body is no JSON.");

    Call call{world_, world_.db, request, arrival.player, arrival.places, std::move(*body)};
    Database::Transaction transaction(world_.db);
    Json reply =
        isOfPlayer && request.method != "GET" ? answerOnce(call, route.handler) : route.handler(call);
    transaction.commit();

    if (const Seconds time = world_.requiredReload(); isOfPlayer && time != 0)
        reply.set("required_reload",
                  {{"time", time},
                   {"message", call.say("There is new data. Returning to the title screen.",
                                        "มีข้อมูลใหม่ กำลังกลับสู่หน้าไตเติล")}});
    return reply;
}

}  // namespace server
