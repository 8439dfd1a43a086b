// Whatever costs points takes two requests: the first opens a transaction, the second closes it and pays.
#pragma once

#include "server/frame/call.h"

namespace server::shop {

// What a transaction is about; see the table `transactions`.
struct Deal {
    std::string_view kind;
    Id subject = 0;
    std::int64_t count = 1;
};

// For the caller. Gives its id.
Id openTransaction(Call& call, const Deal& deal);
// The one that the path names. False when it is not the caller's, is about another deal, is closed or too
// old.
[[nodiscard]] bool closeTransaction(Call& call, const Deal& deal);

// Both refuse a caller who has too few premium points.
void requirePoints(Call& call, int price);
void chargePoints(Call& call, int price);

}  // namespace server::shop
