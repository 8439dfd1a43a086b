// The game's master data, read from the very containers that the game downloads, and the tables that only the
// server has. Each is read when it is first asked for; what is missing is thrown as std::runtime_error.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "rules/growth.h"
#include "server/frame/containers.h"
#include "server/frame/json.h"

namespace server {

class MasterData {
public:
    using Files = std::map<std::string, Json, std::less<>>;  // by title

    MasterData(const Containers& containers, std::string resourceKey, std::filesystem::path tablesFolder);

    // The members of all containers of a type.
    const Files& files(std::string_view type);
    const Json& file(std::string_view type, std::string_view title);
    // The server's own: "starters.json".
    const Json& table(std::string_view name);
    // The names of those that begin so.
    std::vector<std::string> tablesOf(std::string_view beginning) const;
    // Of a name, a title or a text of the content, by its dictionary.
    const std::string& inThai(const Json& english);

    // Item cards too.
    const Json& card(std::int64_t id);
    bool hasCard(std::int64_t id);
    bool isItemCard(std::int64_t id);
    // Its entry of level 1.
    const Json& skill(std::int64_t id);
    bool hasSkill(std::int64_t id);
    const Json& skillExtension(std::int64_t id);
    // What a new player begins with, by the element that he has chosen.
    const Json& starters(std::int64_t leaderElement);
    const rules::LevelTable& levelsOf(const Json& card);
    const rules::RankTable& ranks();

private:
    using Cards = std::map<std::int64_t, const Json*>;
    const Cards& cardsOf(std::string_view type, Cards& known);

    const Containers& containers_;
    const std::string resourceKey_;
    const std::filesystem::path tablesFolder_;

    std::map<std::string, Files, std::less<>> types_;
    Files tables_;
    Cards cards_, itemCards_;
    std::map<std::int64_t, rules::LevelTable> levels_;  // by category
    rules::RankTable ranks_;
};

}  // namespace server
