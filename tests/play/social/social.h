// What the walks through profile, friends, gifts and missions share.
#pragma once

#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace play {

// Like `answer`, but the button must go, and no more time passes than the window needs: what moves behind it
// is still on its way.
inline void tapAndAwaitClose(Player& player, const char* button = kOk, Line line = Line::current()) {
    tapWhenOpen(player, button, line);
    player.waitUntilGone(picture(button, line));
    player.pass(0.45);  // it closes
}

}  // namespace play
