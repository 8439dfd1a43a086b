// The map: its meshes, the points won in them, and what has happened there.
#pragma once

#include <vector>

#include "server/frame/domain.h"

namespace server::area {

Domain domain();

// {id, name} for a row of `players`; null when he has no home mesh.
Json baseMeshOf(World& world, const Json& player);

// The containers with the tiles around a player; 0 is nobody.
std::vector<Container> tilesAround(World& world, Id player);

}  // namespace server::area
