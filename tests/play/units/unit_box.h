// A player at home with a box of units that the test has filled, and what a table shows of them.
#pragma once

#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

class UnitTableLayer;

namespace unit_box {

using namespace play;
using Json = LocalServer::Json;
using Id = std::int64_t;

inline constexpr int kCommonCard = 100101, kRareCard = 100012, kDumpling = 900001;
inline constexpr engine::Point kFirstMaterial{38, 230};  // on the build-up's panel

struct Unit {
    Id id = 0;
    int card = kCommonCard;
    int level = 1, copies = 1, bond = 1;
    bool favorite = false;
};

// One that is built and within the window, or just beyond it.
struct Cell {
    Id id;
    int copy;
    int number;  // of its mark, or 0
    bool gray, inUse, heart;
    engine::Point place;
};

// Within `Player::inside` only.
UnitTableLayer* table();

struct UnitBox : AtHome {
    // Beside his first units; they are newer than those, and the first is the newest. The statements
    // change the server's state before the game starts; "?" in them is the player.
    explicit UnitBox(const std::vector<Unit>& units, const std::string& language = "en",
                     const std::vector<std::string>& statements = {});

    template <class Scene>
    void open() {
        openScene<Scene>(player);
        awaitTable();
    }
    void awaitTable();
    std::vector<Cell> cells();
    Cell cellOf(Id id, int copy = 0);
    void tapUnit(Id id, int copy = 0);
    void holdUnit(Id id);
    void sortBy(const std::string& button);
    // The one that sounds; empty when none does.
    std::string jingle();
};

}  // namespace unit_box
