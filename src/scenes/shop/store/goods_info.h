// One package of premium points, as the game's server lists it, and who may buy how much.
#pragma once

#include <string>

#include "client/base/json.h"

enum class GoodsKind { normal = 0, special = 1 };  // the store's two lists
enum class AgeRange { unknown = 0, adult = 1, under20 = 2, under16 = 3 };

struct GoodsInfo {
    // In the player's language.
    static GoodsInfo read(JSON::Value point);

    int pointId = 0;
    std::string name;  // "title|second line"
    std::string description;
    int amount = 0;  // of premium points
    double price = 0;
    std::string productId;  // in the phone's store
    GoodsKind type = GoodsKind::normal;
    int pack = 0;  // which picture its row has
};
