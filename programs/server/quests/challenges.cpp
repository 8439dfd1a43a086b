// A battle begins: the server looks whether the player may go, and tells his game what he will meet. That
// costs nothing yet, and may be asked for again and again.
#include "server/players/players.h"
#include "server/quests/quests.h"
#include "server/quests/stages.h"
#include "server/quests/start_document.h"
#include "server/units/units.h"

namespace server::quests {

namespace {

constexpr int kBadTeam = 40001, kNoSuchQuest = 40003, kClosed = 40004, kLocked = 40007;
constexpr int kUnitBoxFull = 40008, kSkillBoxFull = 40009, kTooTired = 40010, kNoTicket = 40015;

constexpr Id kTutorialChallenge = 1;  // no row: everybody is taught on the same board
constexpr int kSureToSpark = 5000;    // per mille, before the battle scales it down

// Rows of `units`, leader first.
Json::Array teamOf(Call& call, Id deckId) {
    const Json deck =
        call.db.row("SELECT * FROM decks WHERE id = ? AND player_id = ?", {deckId, call.player});
    Json::Array team;
    for (const char* place : {"unit_1", "unit_2", "unit_3"})
        if (Json unit = units::find(call.world, call.player, deck[place].integer()); !unit.isNull())
            team.push_back(std::move(unit));
    if (team.empty()) throw Refusal::of(kBadTeam, "This team is not yours.");
    return team;
}

QuestOffer chosenQuest(Call& call, bool isSpecial) {
    const std::optional<QuestOffer> offer = offerOf(call.world, call.player, call.path("quest").id());
    if (!offer || offer->isSpecial != isSpecial || offer->stage["id"] != call.path("stage").id())
        throw Refusal::of(kNoSuchQuest, "There is no such quest.");
    if (!offer->isOpen) throw Refusal::of(kClosed, "This quest is closed now.");
    if (offer->isLocked || offer->quest["multi_only"].flag())
        throw Refusal::of(kLocked, "This quest is locked.");
    return *offer;
}

void checkMeans(Call& call, const QuestOffer& offer) {
    const Json player = players::find(call.world, call.player);
    const Json owned = call.db.row(R"(
        SELECT (SELECT count(*) FROM units WHERE player_id = ?1) AS units,
               (SELECT count(*) FROM skills WHERE player_id = ?1 AND unit_id = 0) AS skills,
               (SELECT quantity FROM stage_tickets WHERE player_id = ?1 AND ticket_id = ?2) AS tickets)",
                                   {call.player, offer.ticketId});
    if (owned["units"].integer() > player["unit_box"].integer())
        throw Refusal::of(kUnitBoxFull, "Your unit box is full.");
    if (owned["skills"].integer() > player["skill_box"].integer())
        throw Refusal::of(kSkillBoxFull, "Your skill box is full.");
    if (offer.ticketId && owned["tickets"].integer() < 1) throw Refusal::of(kNoTicket, "Not enough tickets.");
    if (players::staminaOf(call.world, player).points < offer.cost)
        throw Refusal::of(kTooTired, "Not enough Stamina.");
}

Json supporterOf(Call& call, Id supporter) {
    const Json player =
        call.db.row("SELECT * FROM players WHERE id = ? AND id != ?", {supporter, call.player});
    if (player.isNull()) throw Refusal::of(kBadTeam, "There is no such supporter.");
    return {{"name", player["nickname"]},
            {"level", player["level"]},
            {"friend", call.db.has("SELECT 1 FROM friendships WHERE player_id = ? AND friend_id = ?",
                                   {call.player, supporter})},
            {"code", player["id"].dump()}};
}

Json termsOf(const QuestOffer& offer, const Json& plan) {
    Json terms{{"cost", offer.cost},
               {"stage_id", offer.stage["id"]},
               {"quest_id", offer.quest["id"]},
               {"prohibit_continue", offer.quest["prohibit_continue"].flag()}};
    for (const char* key : {"score_point", "action_point", "fall_point", "increase_luck"})
        terms.set(key, plan[key]);
    return terms;
}

Json prepare(Call& call, bool isSpecial) {
    const QuestOffer offer = chosenQuest(call, isSpecial);
    const Id questId = offer.quest["id"].integer();
    const Id deck = call["user_deck_id"].id(), supporter = call["supporter_id"].id();
    const Json::Array team = teamOf(call, deck);
    checkMeans(call, offer);

    call.db.run("DELETE FROM challenges WHERE player_id = ? AND state = 'prepared'", {call.player});
    call.db.run("UPDATE players SET deck_id = ? WHERE id = ?", {deck, call.player});
    const Id challenge = call.db.insert("challenges", {{"player_id", call.player},
                                                       {"quest_id", questId},
                                                       {"deck_id", deck},
                                                       {"supporter_id", supporter},
                                                       {"start", Json::Object{}},
                                                       {"created_at", call.world.now()}});
    Dice dice(challenge);
    const Json& plan = planOf(call.world, questId);
    Json::Array floors = floorsOf(call, plan);
    const Json::Array drops = hideDrops(call.world, plan, floors, dice);
    Json start{{"challenge_id", challenge}, {"quest", termsOf(offer, plan)}, {"battles", floors}};

    Json::Array fighters;
    for (const Json& unit : team)
        fighters.push_back(
            fighterOf(call, unit).set("active_skill_inspirations", inspirationsOf(call.world, unit, dice)));
    if (supporter) {
        start.set("supporter", supporterOf(call, supporter));
        fighters.push_back(fighterOf(call, units::leaderOf(call.world, supporter)));
    }
    start.set("deck", {{"cards", fighters}});

    call.db.run("UPDATE challenges SET start = ?, drops = ? WHERE id = ?", {start, drops, challenge});
    return start;
}

Json prepareNormal(Call& call) {
    return prepare(call, false);
}

Json prepareSpecial(Call& call) {
    return prepare(call, true);
}

// The leader fights without the move that he owns: the lesson is that it sparks.
Json prepareTutorial(Call& call) {
    const Json player = players::find(call.world, call.player);
    Json::Array fighters;
    for (const Json& unit : teamOf(call, player["deck_id"].integer()))
        fighters.push_back(fighterOf(call, unit));
    for (const Json& starters : call.world.master.table("starters.json").items()) {
        if (starters["leader_element"] != player["leader_element"]) continue;
        const Json lesson = newMove(call.world, starters["tutorial_skill_id"].integer(), kSureToSpark);
        fighters.front()
            .set("active_skills", Json::Array{})
            .set("active_skill_inspirations", Json::Array{lesson});
    }
    return {{"challenge_id", kTutorialChallenge},
            {"quest", {{"cost", 0}, {"prohibit_continue", true}}},
            {"battles", floorsOf(call, call.world.master.table("tutorial.json"))},
            {"deck", {{"cards", fighters}}}};
}

}  // namespace

const std::vector<Route> kChallengeRoutes{
    {"POST", "/api/v1/stages/{stage}/quests/{quest}/challenges", prepareNormal},
    {"POST", "/api/v1/special/stages/{stage}/quests/{quest}/challenges", prepareSpecial},
    {"POST", "/api/v1/tutorial/challenges", prepareTutorial},
};

}  // namespace server::quests
