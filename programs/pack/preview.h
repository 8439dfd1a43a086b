// Contact sheets of assets. They let artists check their drawings without building and running the game.
#pragma once

#include <string>
#include <vector>

#include "pack/cache.h"
#include "pack/catalogue.h"

namespace pack {

// Returns the assets that `what` selects. This can be a source file, a folder of sources, or a name pattern
// such as "cmn_btn_*".
std::vector<const Asset*> select(const Catalogue& catalogue, const std::string& what);

// Returns a PNG that shows the assets with their names. For an animation, it shows the middle frame.
std::string contactSheet(const std::vector<const Asset*>& assets, double zoom, const Catalogue& catalogue,
                         const Cache& cache);

// Returns a PNG with these frames of an animation, or with twelve evenly spaced frames if `frames` is empty.
// Each caption contains the frame's number, and the cues since the previous frame in the PNG. The offsets of
// corners are ignored, and each part is drawn in the colour of its first corner.
std::string filmStrip(const Asset& animation, std::vector<int> frames, const Catalogue& catalogue,
                      const Cache& cache);

}  // namespace pack
