// What the game asks for by name, and whether the content has it: `pack check`, and a test. The lists in
// content/required/ are templates (README.md) with one row for each name:
//
//     in BOOT                                 the archive of the rows below; or a type of download, or "any"
//     cmn_btn_ok.png  180x72                  it is there, opens, and has this size in pixels
//     star{n=00..06}.ssba  cue=*end*          names as in families
//     card_*.json  keys=id,name               at least one such name, and each of them
//
// Animations:  cue=a,b|c   user data with the text a, and with b or c; * stands for anything
//              integer     user data with a number; integer=1: on frame 1
//              shows=a.png,b.png   pictures that the game replaces
//              frames=21   at least
//              ends        no jump keeps it from its end
//              tintable    all parts in sprite batches, where the game's tints reach them
// Others:      signs=0123  of a bitmap font     keys=a,b  of a JSON text     tags=1,2  of a layout
//
// Rows of *.ids gather values from the JSON texts of the content for the lists to use, so that a new unit or
// stage asks for its pictures by itself:  figures  image_number  card_*.json enemy_*.json
// With image_number:boss only those count that stand beside a true "boss".
//
// Listed or not, an animation needs its pictures and sounds in an archive that is attached when it plays.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "pack/catalogue.h"

namespace pack {

// Makes an asset, or takes it from where it was built. Called on any thread.
using BytesOf = std::function<std::string(const Asset&)>;

// One line for each fault of a name that fits the pattern: "PLACE NAME: what".
std::vector<std::string> findFaults(const Catalogue& catalogue, const std::filesystem::path& lists,
                                    const BytesOf& bytesOf, const std::string& pattern = "*");

}  // namespace pack
