#include "server/home/home.h"

#include <algorithm>

#include "server/area/area.h"
#include "server/frame/page.h"
#include "server/players/players.h"
#include "server/rewards/rewards.h"
#include "server/social/social.h"

namespace server::home {

namespace {

constexpr int kTermsScene = 9, kChangedTermsScene = 10;
constexpr int kLinesOfNews = 5;

// Returns the published notices, newest first.
Json::Array noticesOf(World& world) {
    const auto timeOf = [](const Json& notice) { return notice["published_at"].integer(); };
    Json::Array notices;
    for (const Json& notice : world.master.table("notices.json").items())
        if (timeOf(notice) <= world.now()) notices.push_back(notice);
    std::ranges::stable_sort(notices, std::ranges::greater(), timeOf);
    return notices;
}

// Returns the news from the player's home mesh since `since`, newest first. Leaves out the arrival of the
// player `ignored`, and all news from earlier weeks, because conquests last only until the end of the week.
Json::Array newsFor(Call& call, Seconds since, Id ignored = 0) {
    const Seconds begin = std::max(since, area::startOf(area::periodOf(call.world.now())));
    Json::Array lines;
    for (const Json& news : call.db.rows(R"(
            SELECT message, message_th
            FROM mesh_activities JOIN players ON base_mesh_id = mesh_activities.mesh_id
            WHERE players.id = ? AND is_news AND time >= ? AND player_id IS NOT ?
            ORDER BY time DESC, mesh_activities.rowid DESC LIMIT ?)",
                                         {call.player, begin, ignored, kLinesOfNews}))
        lines.push_back(call.localizedTextOf(news, "message"));
    return lines;
}

// Returns the time of the newest news from the player's home mesh that the player hasn't seen yet, or 0. The
// home screen shows a badge until the player has looked at the map's feed after this time.
std::int64_t timeOfUnseenNews(Call& call, const Json& player) {
    return call.db
        .value(R"(
            SELECT max(time) FROM mesh_activities
            WHERE mesh_id = ? AND is_news AND time >= ? AND player_id IS NOT ?)",
               {player["base_mesh_id"], player["news_seen_until"], call.player})
        .integer();
}

void requireTerms(Call& call, const Json& player) {
    const std::int64_t accepted = player["accepted_terms"].integer();
    if (accepted >= call.world.switches[Switch::termsVersion]) return;
    throw Refusal::redirect(
        accepted == 0 ? kTermsScene : kChangedTermsScene,
        call.localizedText("Please read and accept the user agreement.", "กรุณาอ่านและยอมรับข้อตกลงการใช้งาน"));
}

// ---- Routes

Json dashboard(Call& call) {
    const Json player = players::find(call.world, call.player);
    requireTerms(call, player);
    // The game also requests the dashboard after each battle. Count this as a visit too, because the game may
    // stay open for days.
    if (players::recordVisit(call.world, call.player))
        social::sendMadeUpFriendRequest(call.world, call.player);

    Json user = players::statusOf(call.world, player);
    social::acceptRequestsToMadeUpPlayers(call.world, call.player);
    user.merge(call.db.row(R"(SELECT
        (SELECT count(*) FROM gifts WHERE player_id = ?1 AND received_at = 0) AS gifts_count,
        (SELECT count(*) FROM friend_requests WHERE asked_id = ?1) AS fellow_requests_count)",
                           {call.player}));
    user.merge(rewards::missionNewsOf(call.world, call.player));
    user.merge({{"additional_stamina", 0},
                {"friend_point", player["friend_point"]},
                {"country", player["country"]},
                {"base_mesh", area::localizedMesh(call, player["base_mesh_id"])}});
    return {{"user", user},
            {"latest_topic_published_at", Json(noticesOf(call.world))[0]["published_at"].integer()},
            {"latest_activity_time", timeOfUnseenNews(call, player)}};
}

Json ticker(Call& call) {
    Json::Array lines = newsFor(call, 0);
    for (const Json& notice : noticesOf(call.world)) lines.push_back(call.translate(notice["title"]));
    return {{"activities", lines}};
}

// Returns the news of the last 24 hours that the player hasn't seen yet. News counts as seen once the game
// requests the notices page. The number of areas that the player's guild holds is only sent with such news
// and at the first start of a day.
Json startUpNews(Call& call) {
    const Seconds now = call.world.now();
    call.db.run("UPDATE players SET news_reported_at = ? WHERE id = ?", {now, call.player});
    const Json player = players::find(call.world, call.player);
    const Seconds seenUntil = player["news_seen_until"].integer();
    const Json::Array news = newsFor(call, std::max(now - kDay, seenUntil), call.player);
    const bool reportsAreas = !news.empty() || dayOf(seenUntil) < dayOf(now);
    return {{"mesh_actvitiy_messages", news},
            {"mesh_reward",
             {{"occupied_count",
               reportsAreas ? int(area::meshesHeldBy(call.world, player["base_mesh_id"]).size()) : 0}}}};
}

// The dashboard never announces a campaign, so there is no reward to give.
Json acknowledgeCampaign(Call&) {
    return {};
}

// The game shows the start-up news as soon as the player closes this page. So mark that news as seen now, and
// don't send it again at the next start.
Json noticesPage(Call& call) {
    call.db.run("UPDATE players SET news_seen_until = news_reported_at WHERE id = ?", {call.player});
    Page page(call.localizedText("News", "ข่าวสาร"));
    for (const Json& notice : noticesOf(call.world))
        page.heading(call.translate(notice["title"])).paragraph(call.translate(notice["text"]));
    return page;
}

}  // namespace

Domain domain() {
    return {.routes = {
                {"GET", "/api/v1/dashboard", dashboard},
                {"GET", "/api/v1/activities", ticker},
                {"GET", "/api/v1/attensions/startup", startUpNews},
                {"PUT", "/api/v1/sns_campaigns/{campaign}/received", acknowledgeCampaign},
                {"GET", "/topics.html", noticesPage, RouteKind::page},
            }};
}

}  // namespace server::home
