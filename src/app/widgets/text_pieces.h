// Splits a long line of text into pieces, which are drawn as a row of labels. A single label could be too
// long for a texture.
#pragma once

#include <optional>
#include <string>
#include <vector>

// Splits the text into long pieces, because the gaps between them are visible. Combining marks stay with
// their letter. Returns std::nullopt if the text can't be measured.
std::optional<std::vector<std::string>> cutIntoPieces(std::string text, float fontSize);
