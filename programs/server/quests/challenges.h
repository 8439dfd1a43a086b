// A battle begins: the server looks whether the player may go, and tells his game what he will meet. That
// costs nothing yet, and may be asked for again and again.
#pragma once

#include "rules/stamina.h"
#include "server/quests/stages.h"

namespace server::quests {

// Rows of `units`, leader first. Empty when the deck is not his.
Json::Array teamOf(World& world, Id player, Id deck);

// ---- These refuse a caller who lacks it.
Json::Array requireOwnTeam(Call& call, Id deck);
// Gives what he has.
rules::Stamina requireStamina(Call& call, int cost);
// 0 is none.
void requireTicket(Call& call, Id ticket);
// No more units and skills than his boxes hold.
void requireRoomInBoxes(Call& call, int codeForUnits, int codeForSkills);

// Who goes into a battle.
struct Party {
    Id deck;            // the caller's
    Json::Array units;  // rows of `units`, in the order of their turns
    Id supporter = 0;
    Json room = {};            // its id
    Json::Array members = {};  // of the room: [{code, nickname}], the host first
};

// Makes the caller's challenge, in the place of one that he has not begun. Gives its start document.
Json prepare(Call& call, const QuestOffer& offer, const Party& party);

// What such a battle costs and brings beside that: {ticket_id, is_special, first_clear_reward_point, exp,
// money, unit_exp, drops}. It is kept with the challenge, as the content may lose the quest before it is won.
Json keptPlanOf(World& world, const Json& challenge);

}  // namespace server::quests
