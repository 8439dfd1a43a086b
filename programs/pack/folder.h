// Makes assets of a folder of sources: each file by its ending, into one flat folder, as the phone has them.
//
//     .svg     drawing, its size in points -> .png with two pixels for each point
//     .notes   tones, one a line: start and length in seconds, pitch in Hz, loudness up to 1 -> .ogg
//     .anim    animation as text (the form: animation.h) -> .ssba
//     others   as they are
//
// A folder whose name ends in .nty or .DAT becomes the archive of that name with the assets made of what is in
// it, under the game's key (archive.h).
#pragma once

#include <filesystem>
#include <string>

namespace pack {

void packFolder(const std::filesystem::path& sources, const std::filesystem::path& assets);

void drawPicture(const std::filesystem::path& drawing, const std::filesystem::path& png);
// `name` stands in messages about the text.
std::string playNotes(const std::string& notes, const std::string& name);

}  // namespace pack
