// Routes that list everything a player owns. The game fills its caches from them.
#include <limits>

#include "server/units/units.h"

namespace server::units {

namespace {

Json listUnits(Call& call) {
    using Limits = std::numeric_limits<Seconds>;
    const Field since = call.query("since_update_at");
    Json::Array ordinary, itemCards;
    for (const Json& unit :
         call.db.rows("SELECT * FROM units WHERE player_id = ? AND changed_at >= ? ORDER BY id",
                      {call.player, since.hasValue() ? since.integer(Limits::min(), Limits::max()) : 0}))
        (unit["is_item_card"].flag() ? itemCards : ordinary).push_back(recordOf(call.world, unit));
    return {{"user_cards", ordinary}, {"user_item_cards", itemCards}};
}

Json listSkills(Call& call) {
    return {{"user_active_skills", skillRecordsOf(call.world, call.player)}};
}

Json listDecks(Call& call) {
    Json::Array decks;
    for (const Json& deck :
         call.db.rows("SELECT * FROM decks WHERE player_id = ? ORDER BY id", {call.player}))
        decks.push_back({{"deck_id", deck["id"]},
                         {"cards", Json::Array{deck["unit_1"], deck["unit_2"], deck["unit_3"]}}});
    return {{"user_decks", decks}};
}

Json listEvolutionItems(Call& call) {
    return {{"user_evolution_items",
             call.db.rows("SELECT id, item_id, quantity FROM evolution_items WHERE player_id = ?",
                          {call.player})}};
}

}  // namespace

const std::vector<Route> kListRoutes{
    {"GET", "/api/v1/user_cards/", listUnits},
    {"GET", "/api/v1/user_active_skills", listSkills},
    {"GET", "/api/v1/user_decks", listDecks},
    {"GET", "/api/v1/user_evolution_items", listEvolutionItems},
};

}  // namespace server::units
