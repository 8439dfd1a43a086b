// Lookup tables for pictures, indexed by a number from the master data. The number may be out of range.
#pragma once

#include <span>

#include "engine/nodes/sprite.h"

using PictureTable = std::span<const char* const>;

// Returns the picture for `kind`, or the first one if `kind` is out of range.
template <class Kind>
const char* pictureOf(PictureTable table, Kind kind) {
    const int number = static_cast<int>(kind);
    return table[number >= 0 && number < std::ssize(table) ? number : 0];
}

// Returns null if the table has no picture for `kind`.
template <class Kind>
engine::Sprite* spriteOf(PictureTable table, Kind kind) {
    const char* const picture = pictureOf(table, kind);
    return picture ? engine::Sprite::create(picture) : nullptr;
}
