// URLs and bodies for the battle's requests, built from the scoreboard and the chosen quest. Most URLs are
// different in a room. Each function chooses the right one.
#pragma once

#include <string>
#include <string_view>

namespace Battle {

enum class Request { Continue, FellowRequest, UserActiveSkills, UserCards, Dashboard, Abort, Result };

// Returns the kind of request that uses this URL. Unknown URLs count as Result.
Request requestOf(std::string_view url);

// The following functions read the scoreboard (BattleResultData). After a victory in a room, the host reports
// it to `questResultUrl`, and then each member requests his own result from `multiResultUrl`.
std::string questResultUrl(bool isWon);
std::string multiResultUrl(bool isWon);
std::string questResultBody();
std::string multiAbortUrl();

std::string continueConfirmUrl();
std::string continueExecuteUrl();

}  // namespace Battle
