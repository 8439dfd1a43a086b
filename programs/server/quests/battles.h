// A prepared battle from its start to its end. Each step knows by the challenge's row whether it was taken
// before, and then answers as it did and changes nothing. A room's host takes the same steps on other paths.
#pragma once

#include "server/frame/call.h"

namespace server::quests {

// The row that the path names by {quest} and {challenge}. Refuses one that is not the caller's, a room's on a
// path of single play, and the other way round.
Json requireOwnChallenge(Call& call);
void recordPlay(World& world, Id player);

Json execute(Call& call);
Json offerContinue(Call& call);
Json buyContinue(Call& call);
Json fail(Call& call);

}  // namespace server::quests
