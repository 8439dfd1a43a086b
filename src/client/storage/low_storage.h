// What the game says wherever it meets a full disk. GL thread.
#pragma once

#include <string>

// Less than that on the phone's storage, and the game can't go on.
inline constexpr int kNeededMegabytes = 32;

std::string lowStorageText();
// In passing, over whatever shows.
void warnOfLowStorage();
