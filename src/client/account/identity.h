// Who the player is on this device: the account at the publisher, the keys of the game, the first run's
// progress. GL thread.
#pragma once

// Out of Facebook, and all of it emptied: the next title greets a new player. Language and settings stay.
void forgetIdentity();
