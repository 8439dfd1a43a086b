#include "server/units/consumed_units.h"

#include <algorithm>

#include "server/units/units.h"

namespace server::units {

namespace {

bool isInDeck(Call& call, Id unit) {
    return call.db.has("SELECT 1 FROM decks WHERE player_id = ? AND ? IN (unit_1, unit_2, unit_3)",
                       {call.player, unit});
}

}  // namespace

std::vector<Json> offeredUnits(Call& call, int maximum, const ConsumeErrorCodes& codes) {
    std::vector<Json> copies;
    const auto offer = [&](Id id, std::int64_t count, bool asStack) {
        const Json unit = find(call.world, call.player, id);
        if (unit.isNull() || unit["is_item_card"].flag() != asStack ||
            std::ranges::count(copies, unit) + count > unit["quantity"].integer())
            throw Refusal::of(codes.notOwned, "You do not have this unit.");
        if (isInDeck(call, id)) throw Refusal::of(codes.inDeck, "This unit is part of a team.");
        if (unit["favorite"].flag()) throw Refusal::of(codes.favorite, "This unit is a favourite.");
        copies.insert(copies.end(), std::size_t(count), unit);
        if (std::ssize(copies) > maximum) throw Refusal::of(codes.notOwned, "These are too many units.");
    };

    if (call["target_ids"].hasValue())
        for (const Field& id : call["target_ids"].items(std::size_t(maximum))) offer(id.id(), 1, false);
    for (const auto& [id, count] : call.body["item_card"].members())
        offer(Field("item_card", id, true).id(), Field("item_card", count).integer(1, maximum), true);
    if (copies.empty()) throw Refusal::of(codes.notOwned, "No unit is named.");
    return copies;
}

void removeUnits(World& world, const std::vector<Json>& copies) {
    for (const Json& copy : copies) {
        const Id unit = copy["id"].integer();
        recordFormerCard(world, copy);
        world.db.run("DELETE FROM skills WHERE unit_id = ? AND NOT is_mastered", {unit});
        world.db.run("UPDATE skills SET unit_id = 0, slot = 0 WHERE unit_id = ?", {unit});
        world.db.run("UPDATE units SET quantity = quantity - 1 WHERE id = ?", {unit});
        world.db.run("DELETE FROM units WHERE id = ? AND quantity = 0", {unit});
        touch(world, unit);
    }
}

rules::Unit unitForRules(World& world, const Json& unit) {
    const Json& card = cardOf(world, unit);
    const auto number = [&](std::string_view key) { return int(card[key].integer()); };
    return {.level = int(unit["level"].integer()),
            .luck = luckOf(world, unit),
            .number = card["number"].integer(),
            .rarity = number("rarity"),
            .element = number("element"),
            .levelCategory = number("level_category"),
            .luckCapacity = number("luck_capacity"),
            .disposalBasePrice = number("disposal_base_price"),
            .isItemCard = unit["is_item_card"].flag(),
            .increaseExp = number("increase_exp"),
            .disposalPrice = number("disposal_price")};
}

std::vector<rules::Unit> unitsForRules(World& world, const std::vector<Json>& copies) {
    std::vector<rules::Unit> units;
    for (const Json& copy : copies) units.push_back(unitForRules(world, copy));
    return units;
}

}  // namespace server::units
