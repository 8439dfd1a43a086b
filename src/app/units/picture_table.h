// Pictures that a number of the master data chooses. Such a number may lie outside of its table.
#pragma once

#include <span>

#include "engine/nodes/sprite.h"

using PictureTable = std::span<const char* const>;

// Outside of the table, its first row.
template <class Kind>
const char* pictureOf(PictureTable table, Kind kind) {
    const int number = static_cast<int>(kind);
    return table[number >= 0 && number < std::ssize(table) ? number : 0];
}

// Null for a row that is null.
template <class Kind>
engine::Sprite* spriteOf(PictureTable table, Kind kind) {
    const char* const picture = pictureOf(table, kind);
    return picture ? engine::Sprite::create(picture) : nullptr;
}
