// What the stage's pages need of the framework's media: the archive with their animations and sounds, and the
// curtains in the bands beside the game.
#pragma once

namespace stage {

// Before the first page.
void prepareMedia();
// After the GL context was lost.
void restoreMedia();

}  // namespace stage
