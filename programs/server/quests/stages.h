// Which stages and quests a player may enter, and at what price: by his wins, by the calendar and by events.
// The game works the same out of the same master data.
#pragma once

#include <optional>

#include "server/frame/domain.h"

namespace server::quests {

// A quest as it stands for one player, now.
struct QuestOffer {
    Json stage, quest;  // their master data
    bool isSpecial;     // also of a ticket stage
    bool isOpen;        // by the calendar
    // Until it is cleared, or all before it that can be played alone; of a tower, also the tower before.
    bool isLocked;
    bool isCleared;
    int cost;     // stamina, after an event's discount
    Id ticketId;  // 0 when it takes none
};

// Nothing when there is no such quest.
std::optional<QuestOffer> offerOf(World& world, Id player, Id questId);

// A negative quantity takes them.
void addTickets(World& world, Id player, Id ticket, int quantity);

extern const std::vector<Route> kStageRoutes;

}  // namespace server::quests
