// The gift box. It contains only points, coins and tickets, because the game refreshes nothing else after a
// gift has been claimed.
#include "server/rewards/rewards.h"

namespace server::rewards {

namespace {

constexpr Seconds kListedAfterReceiving = 30 * kDay;

Json listGifts(Call& call) {
    Json::Array gifts;
    for (const Json& gift : call.db.rows(
             "SELECT * FROM gifts WHERE player_id = ? AND (received_at = 0 OR received_at > ?) ORDER BY id",
             {call.player, call.world.now() - kListedAfterReceiving})) {
        gifts.push_back({{"gift_id", gift["id"]},
                         {"title", call.localizedTextOf(gift, "title")},
                         {"message", call.localizedTextOf(gift, "message")},
                         {"reception_at", gift["reception_at"]},
                         {"received_at", gift["received_at"]}});
    }
    return {{"user_gifts", gifts}};
}

Json receiveGift(Call& call) {
    const Json gift = call.db.row("SELECT * FROM gifts WHERE id = ? AND player_id = ? AND received_at = 0",
                                  {call.path("gift").id(), call.player});
    if (gift.isNull()) throw Refusal::withStatus(kRefused, "No such gift waits for you.");
    call.db.run("UPDATE gifts SET received_at = ? WHERE id = ?", {call.world.now(), gift["id"]});

    give(call.world, call.player,
         rules::rewardNamed(&rules::RewardNames::gift, int(gift["kind"].integer())).value(),
         gift["content_id"].integer(), gift["quantity"].integer());
    return {{"kind", gift["kind"]}, {"quantity", gift["quantity"]}};
}

}  // namespace

void sendGift(World& world, Id player, Json gift) {
    world.db.insert("gifts", gift.merge({{"player_id", player}, {"reception_at", world.now()}}));
}

void setUpNewPlayer(World& world, Id player) {
    for (const Json& gift : world.master.table("first_gifts.json").items())
        sendGift(world, player,
                 Json(gift).merge({{"title_th", world.master.inThai(gift["title"])},
                                   {"message_th", world.master.inThai(gift["message"])}}));
}

const std::vector<Route> kGiftRoutes{
    {"GET", "/api/v1/user_gifts", listGifts},
    {"PUT", "/api/v1/user_gifts/{gift}", receiveGift},
};

}  // namespace server::rewards
