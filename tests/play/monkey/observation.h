// What the monkey takes in between two moves: where it is, what it could touch, and whether a text is
// spoiled.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "play/player.h"

namespace monkey {

inline constexpr char kPractice[] = "BattleSmashPracticeScene";

struct Control {
    // The same for all that do alike, whatever their place: the cells of a table, the footer of every scene.
    std::string kind;
    engine::Point place;
    std::string link = {};   // of a web page; it has no place
    bool isCovered = false;  // by a dialog or a bar, which should keep touches from it
};

struct Observation {
    std::vector<std::string> scenes;  // since the move; the last one shows
    std::vector<Control> controls = {};
    std::string brokenText = {};
    std::string board = {};  // of a battle

    struct Facts {
        bool hasEnded = false, isTyping = false, mayFlick = false;
        double clock = 0;         // of the phone
        std::size_t objects = 0;  // alive, apart from cached textures and the nodes of the scene
        std::size_t bytes = 0;    // on the heap
    };
    Facts facts;

    const std::string& scene() const { return scenes.back(); }
};

// Lets the time pass first.
Observation observeAfter(play::Player& player, float seconds);

}  // namespace monkey
