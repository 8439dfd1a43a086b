// Creates the made-up players from a list in the content. Their units depend on their position in the list.
#include <algorithm>

#include "server/players/players.h"
#include "server/social/social.h"
#include "server/units/units.h"

namespace server::social {

namespace {

// Returns all cards that have an ability, most common first.
std::vector<const Json*> cardsByRarity(World& world) {
    std::vector<const Json*> cards;
    for (const auto& [title, card] : world.master.files("master_card_data"))
        if (card["support_skill_id"].integer() != 0) cards.push_back(&card);
    std::ranges::stable_sort(cards, {}, [](const Json* card) { return (*card)["rarity"].integer(); });
    return cards;
}

// Gives the unit a skill that it could have learnt in a battle.
void teachSkill(World& world, Id player, Id unit, const Json& card) {
    for (const Json& skill : world.master.table("inspirations.json").items()) {
        if (skill["weapon"] != card["weapon"] || skill["element"] != card["element"]) continue;
        units::addSkill(world, player, skill["skill_id"].integer(), unit);
        return;
    }
}

void addPlayer(World& world, const Json& person, const std::vector<const Json*>& team) {
    const Id player = players::create(world);
    world.db.run("UPDATE players SET is_made_up = TRUE, nickname = ?, comment = ?, country = ? WHERE id = ?",
                 {person["nickname"], person["comment"], person["country"], player});
    players::reach(world, player, players::TutorialStatus::allDone);
    const int rank = int(person["rank"].integer());
    players::addExperience(world, player, world.master.ranks().at(rank).maxExp);

    std::vector<Id> owned;
    for (const Json* const card : team) {
        const int level = std::min(rank, int((*card)["max_level"].integer()));
        owned.push_back(units::give(world, player, (*card)["id"].integer(), level));
        teachSkill(world, player, owned.back(), *card);
    }
    units::createDecks(world, player, owned);
}

}  // namespace

void createMadeUpPlayers(World& world) {
    if (world.db.has("SELECT 1 FROM players WHERE is_made_up")) return;
    const Json::Array& people = world.master.table("population.json").items();
    const std::vector<const Json*> cards = cardsByRarity(world);
    for (std::size_t place = 0; place < people.size(); ++place) {
        // The list is sorted by rank, so players with a higher rank get a rarer leader.
        const std::size_t leader = place * cards.size() / people.size();
        std::vector<const Json*> team;
        for (std::size_t member = 0; member < units::kDeckSize; ++member)
            team.push_back(cards.at((leader + member) % cards.size()));
        addPlayer(world, people[place], team);
    }
}

}  // namespace server::social
