// The steps of a battle, from its start to its end. Each step is idempotent: repeating it changes nothing and
// returns the same reply. In a multiplayer battle, the host requests the same steps through different URLs.
#pragma once

#include "server/frame/call.h"

namespace server::quests {

// Returns the row of `challenges` for {quest} and {challenge} in the URL. Rejects the request if the
// challenge isn't the caller's, or if the URL is for single play and the challenge for multiplayer, or vice
// versa.
Json requireOwnChallenge(Call& call);
void recordPlay(World& world, Id player);

Json execute(Call& call);
Json offerContinue(Call& call);
Json buyContinue(Call& call);
Json fail(Call& call);

}  // namespace server::quests
