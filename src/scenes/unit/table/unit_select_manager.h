// The numbers 1, 2, 3 ... on the icons that the player has picked, without gaps. While a table makes new
// items the picks wait, and get their marks back as their icons show. A scene holds it by value.
#pragma once

#include <vector>

#include "app/units/unit_icon.h"

class UnitSelectManager {
public:
    static constexpr int kMaxPicks = 10;

    explicit UnitSelectManager(int limit);
    ~UnitSelectManager() { removeAll(); }
    UnitSelectManager(const UnitSelectManager&) = delete;
    UnitSelectManager& operator=(const UnitSelectManager&) = delete;

    // `copy` tells the cells of a stack apart. False when all numbers are taken, or the icon has one.
    bool add(UnitIcon* icon, int copy);
    // The later picks move down. False for an icon that carries no number.
    bool remove(UnitIcon* icon, int copy);
    void removeAll();
    // A tap: the icon is picked, if there is room, or dropped, and `picks` follows in the numbers' order.
    void toggle(UnitIcon* icon, int copy, std::vector<UserCardInfo>& picks);

    void detachAll();
    // The first waiting pick of the icon's unit, unless the icon carries a number already.
    void attach(UnitIcon* icon, int copy);

    int getSelectedNum() const { return static_cast<int>(picks_.size()); }
    // The number less one; -1 without one.
    int getIndex(const UnitIcon* icon, int copy) const;

private:
    struct SpriteInfo {
        std::uint64_t unitId = 0;
        int quantityIndex = 0;
        engine::Ref<UnitIcon> icon{};  // null while it waits

        bool attachToIcon(UnitIcon* marked, int copy, int index);
        void detachFromIcon();
    };

    std::vector<SpriteInfo> picks_;  // in the order of their numbers
    const int limit_;
};
