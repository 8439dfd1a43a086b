// The player's selection in a unit table. Each picked icon shows its number, starting at 1. The selection is
// kept when the table recreates its icons.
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

    // `copy` is the index of the icon's cell within a stack. Returns false if the icon is already picked, or
    // if the limit has been reached.
    bool add(UnitIcon* icon, int copy);
    // Removes the icon from the selection, and renumbers the later picks. Returns false if the icon isn't
    // picked.
    bool remove(UnitIcon* icon, int copy);
    void removeAll();
    // Handles a tap: picks the icon if the limit allows it, or unpicks it if it was picked. Also updates
    // `picks`, which has the same order as the numbers.
    void toggle(UnitIcon* icon, int copy, std::vector<UserCardInfo>& picks);

    void detachAll();
    // Restores the number of a picked unit whose icon has been recreated. Does nothing if the icon already
    // has a number.
    void attach(UnitIcon* icon, int copy);

    int getSelectedNum() const { return static_cast<int>(picks_.size()); }
    // Returns the icon's index in the selection, or -1 if it isn't picked.
    int getIndex(const UnitIcon* icon, int copy) const;

private:
    struct SpriteInfo {
        std::uint64_t unitId = 0;
        int quantityIndex = 0;
        engine::Ref<UnitIcon> icon{};  // null while the table is recreating its items

        bool attachToIcon(UnitIcon* marked, int copy, int index);
        void detachFromIcon();
    };

    std::vector<SpriteInfo> picks_;  // in the order of the numbers on the icons
    const int limit_;
};
