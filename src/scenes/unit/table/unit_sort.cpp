#include "scenes/unit/table/unit_sort.h"

#include <algorithm>
#include <tuple>

#include "client/base/language_manager.h"
#include "client/data/unit_local_db.h"

namespace UnitSort {
namespace {

using Unit = const UserCardInfo&;
using Key = std::int64_t;

const MasterCardInfo& masterOf(Unit unit) {
    return UnitLocalDB::getInitialStatus(unit.card_id);
}

struct Order {
    Key (*keyOf)(Unit);  // the higher comes first
    int nameText = 0;
    const char* fixedName = nullptr;  // the same in all languages
    bool showsKey = false;
};

// By type.
constexpr Order kOrders[kUnsorted]{
    {.keyOf = [](Unit) -> Key { return 0; }, .nameText = 1026},
    {.keyOf = [](Unit unit) -> Key { return unit.attack; }, .fixedName = "ＡＴＫ", .showsKey = true},
    {.keyOf = [](Unit unit) -> Key { return unit.hit_point; }, .fixedName = "ＨＰ", .showsKey = true},
    {.keyOf = [](Unit unit) -> Key { return masterOf(unit).rarity; }, .nameText = 1027},
    {.keyOf = [](Unit unit) -> Key { return unit.level; }, .nameText = 1028},
    {.keyOf = [](Unit unit) -> Key { return unit.created_at; }, .nameText = 1029},
    {.keyOf = [](Unit unit) { return Key{unit.hit_point} + unit.attack; },
     .nameText = 1030,
     .showsKey = true},
    {.keyOf = [](Unit unit) -> Key { return unit.luck_with_bonus; }, .nameText = 1031},
    {.keyOf = [](Unit unit) { return -Key{masterOf(unit).weapon}; }, .nameText = 1032},
    {.keyOf = [](Unit unit) { return -Key{masterOf(unit).element}; }, .nameText = 1033},
    {.keyOf = [](Unit unit) -> Key { return unit.favorite; }, .nameText = 1034},
};

}  // namespace

void sort(std::vector<UserCardInfo>& units, kUnitSortType type) {
    if (!isOrder(type)) return;
    std::ranges::sort(units, [keyOf = kOrders[type].keyOf](Unit a, Unit b) {
        return std::tuple(keyOf(b), a.card_id, a.id) < std::tuple(keyOf(a), b.card_id, b.id);
    });
}

std::string nameOf(kUnitSortType type) {
    if (!isOrder(type)) return {};
    const Order& order = kOrders[type];
    return order.fixedName ? order.fixedName : LanguageManager::getStr(order.nameText);
}

std::optional<int> shownValueOf(Unit unit, kUnitSortType type) {
    if (!isOrder(type) || !kOrders[type].showsKey) return std::nullopt;
    return static_cast<int>(kOrders[type].keyOf(unit));
}

}  // namespace UnitSort
