// What the stage's pages need of the framework's media: the archive with their animations and sounds, and the
// curtains in the bands beside the game.
#pragma once

namespace stage {

// Before the first page.
void prepareMedia();

// What sounds when the player pauses the music or leaves the app goes on when neither holds any more. Effects
// can be played during the player's pause.
void setSoundPaused(bool paused);
void setSoundInBackground(bool inBackground);

}  // namespace stage
