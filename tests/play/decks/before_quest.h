// A player at home who has chosen the first quest.
#pragma once

#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace play {

inline constexpr const char* kPreparePath = "/api/v1/*/challenges";
inline constexpr const char* kExecutePath = "/api/v1/*/challenges/*";

struct BeforeQuest : AtHome {
    explicit BeforeQuest(const std::string& language = "en");

    // As if the server had sent these.
    void offer(const std::string& supportersReply);
    // The first so many of the server's. Gives their ids.
    std::vector<std::string> keepDecks(std::size_t count);
};

}  // namespace play
