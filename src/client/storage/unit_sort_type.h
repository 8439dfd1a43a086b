// The order of every table of units. The numbers are stored.
#pragma once

namespace UnitSort {

enum kUnitSortType : int {
    kCardId = 0,
    kAttack = 1,
    kHitPoint = 2,
    kRarity = 3,
    kLevel = 4,
    kRecent = 5,
    kTotalPower = 6,
    kBond = 7,
    kWeapon = 8,
    kElement = 9,
    kFavorite = 10,
    kUnsorted = 11,  // leaves the order alone; no choice of the player's
};

inline bool isOrder(int type) {
    return type >= kCardId && type < kUnsorted;
}

}  // namespace UnitSort
