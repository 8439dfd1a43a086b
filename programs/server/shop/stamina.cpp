// Buying stamina back: one request makes the offer, a second takes it.
#include "rules/prices.h"
#include "server/players/players.h"
#include "server/shop/shop.h"

namespace server::shop {

namespace {

constexpr Seconds kOfferLasts = kHour;
enum Code { kTooLate = 90001, kTooFewPoints = 90002, kStaminaIsFull = 90005 };

Refusal tooFewPoints() {
    return Refusal::of(kTooFewPoints, "You have too few premium points.");
}

rules::Stamina staminaBelowMaximum(Call& call, const Json& player) {
    const rules::Stamina stamina = players::staminaOf(call.world, player);
    if (stamina.isFull()) throw Refusal::of(kStaminaIsFull, "Your stamina is full.");
    return stamina;
}

Json offerRecovery(Call& call) {
    const Json player = players::find(call.world, call.player);
    staminaBelowMaximum(call, player);
    if (player["kpoint"].integer() < rules::kStaminaRecoveryPrice) throw tooFewPoints();
    const Seconds now = call.world.now();
    const Id transaction = call.db.insert(
        "transactions", {{"player_id", call.player}, {"kind", "stamina"}, {"created_at", now}});
    return {{"transaction_id", transaction}, {"unix_time", now}};
}

Json recover(Call& call) {
    if (!call.db.run(
            "UPDATE transactions SET is_done = TRUE"
            " WHERE id = ? AND player_id = ? AND kind = 'stamina' AND NOT is_done AND created_at > ?",
            {call.path("transaction").id(), call.player, call.world.now() - kOfferLasts}))
        throw Refusal::of(kTooLate, "This offer has run out.");
    const rules::Stamina stamina = staminaBelowMaximum(call, players::find(call.world, call.player));
    if (!players::charge(call.world, call.player, players::Currency::premium, rules::kStaminaRecoveryPrice))
        throw tooFewPoints();
    players::setStamina(call.world, call.player, stamina.recovered());
    return {};
}

}  // namespace

const std::vector<Route> kStaminaRoutes{
    {"POST", "/api/v1/stamina_recoveries", offerRecovery},
    {"PUT", "/api/v1/stamina_recoveries/{transaction}", recover, Manner::playerOnce},
};

}  // namespace server::shop
