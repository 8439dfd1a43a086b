// Turns a ".table" source into JSON files: master data are written as rows, not as sixty near-equal
// documents.
//
//     # a remark
//     let fire = 1                      a word that stands for a value, in all cells below
//     file stage_{id}.json object       begins a block; {key} and {key:4} (zero-padded) are cells of the row
//     every ticket = false              for each row of the block that doesn't say otherwise
//     id    | title | icons             the block's first row names the keys; "a.b" is the key b inside a
//       quests: id | cost               the first row of a name gives its keys ...
//     10001 | Tower | [fire 2]
//       quests: 1000101 | 3             ... the others are the list of that name in the row above them
//
// Shapes: "object", the row is the file, and later blocks add keys to it; "list", the rows of a file are an
// array; "list KEY", that array under KEY.
//
// A cell is a word, JSON, a [list of cells between blanks], or else a text ("\n" breaks its line). An empty
// cell leaves its key out.
//
// After `spread level`, a row whose level is `1..5` stands for five. Its other cells may then grow with it:
// `2..10` evenly, `2..10^1.5` slowly at first, `40*n^2` with the level n. Whole numbers stay whole. Where the
// level is `1..5..20`, `2..10..16` has reached 10 at level 5 and grows on to 16.
#pragma once

#include <filesystem>
#include <string>

#include "pack/archive.h"

namespace pack {

// Both throw std::runtime_error with the source's name and line.
Members membersOfTable(const std::filesystem::path& table);
Members membersOfTable(const std::string& text, const std::string& name);

}  // namespace pack
