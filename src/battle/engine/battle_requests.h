// The battle's requests as addresses and bodies, made from the scoreboard and the quest that was chosen.
// Alone and in a room they differ only here.
#pragma once

#include <string>
#include <string_view>

namespace Battle {

enum class Request { Continue, FellowRequest, UserActiveSkills, UserCards, Dashboard, Abort, Result };

// Whatever is none of the others counts as the result.
Request requestOf(std::string_view url);

// All of these need the result data.
// A room's host reports a win as finished; then each member fetches his share by the next.
std::string questResultUrl(bool isWon);
std::string multiResultUrl(bool isWon);
std::string questResultBody();
std::string multiAbortUrl();

std::string continueConfirmUrl();
std::string continueExecuteUrl();

}  // namespace Battle
