// For those who draw: assets side by side in one picture, without a build and without the game.
#pragma once

#include <string>
#include <vector>

#include "pack/cache.h"
#include "pack/catalogue.h"

namespace pack {

// Those made of a source file or folder, or those whose names fit a pattern such as "cmn_btn_*".
std::vector<const Asset*> select(const Catalogue& catalogue, const std::string& what);

// A PNG of the pictures with their names; of an animation it shows the frame in the middle.
std::string contactSheet(const std::vector<const Asset*>& assets, double zoom, const Catalogue& catalogue,
                         const Cache& cache);

// A PNG of these frames, or of twelve from first to last, each with the cues since the one before it. Moved
// corners are not shown, and all corners have the first one's colour.
std::string filmStrip(const Asset& animation, std::vector<int> frames, const Catalogue& catalogue,
                      const Cache& cache);

}  // namespace pack
