// The end of a screen's wait for the server. A waiting layer locks the screen before it can be seen, so
// `waitUntilGone` would pass at once in its first moments: this asks the scene instead.
#pragma once

#include "play/player.h"

namespace play {

// Until the scene on top has no waiting layer, and takes touches again.
void waitForScreen(Player& player, Line line = Line::current());

}  // namespace play
