// Where a line may end: after blanks, between Thai words (written without blanks), almost anywhere in
// Japanese.
#pragma once

#include <string_view>
#include <vector>

namespace engine {

// One flag for each sign: whether a line may begin with it.
std::vector<bool> findLineBreaks(std::u32string_view characters);

// Whether a word that is wider than the whole line may be torn before this sign. Thai vowels stay with their
// letter.
bool maySplitWordBefore(std::u32string_view characters, std::size_t index);

}  // namespace engine
