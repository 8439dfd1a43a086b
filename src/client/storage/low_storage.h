// Warnings about low storage space. GL thread only.
#pragma once

#include <string>

// Minimum free storage space for the game to continue.
inline constexpr int kNeededMegabytes = 32;

std::string lowStorageText();
// Briefly shows `lowStorageText` on top of the current screen.
void warnOfLowStorage();
