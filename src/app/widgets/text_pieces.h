// A running text is drawn as a row of short labels, so that no length is too much for a texture.
#pragma once

#include <optional>
#include <string>
#include <vector>

// Long pieces, because a seam between two shows as a gap; most texts are one. Marks stay with their letter.
// Nothing when the text can't be measured.
std::optional<std::vector<std::string>> cutIntoPieces(std::string text, float fontSize);
