// Draws the area map: lakes, rivers, hills, woods, and towns with the roads between them. Tiles fit their
// neighbours anywhere on earth. May be called on any thread.
#pragma once

#include <string>

#include "atlas/mesh.h"

namespace atlas {

inline constexpr int kTilePixels = 128;

// A PNG file of `side` x `side` meshes, with this one in its upper left corner.
std::string drawMap(Mesh northWest, int side);

inline std::string drawTile(Mesh mesh) {
    return drawMap(mesh, 1);
}

}  // namespace atlas
