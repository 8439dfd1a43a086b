#include "scenes/unit/table/unit_select_manager.h"

#include <algorithm>

#include "client/base/format_text.h"

using namespace engine;

bool UnitSelectManager::SpriteInfo::attachToIcon(UnitIcon* marked, int copy, int index) {
    Sprite* const number = Sprite::create(formatText("unit_icon_check_%02d.png", index + 1));
    if (!number) return false;
    marked->checkOn(number);
    *this = {.unitId = marked->getCard().id, .quantityIndex = copy, .icon = marked};
    return true;
}

void UnitSelectManager::SpriteInfo::detachFromIcon() {
    if (icon) icon->checkOff();
    icon = nullptr;
}

UnitSelectManager::UnitSelectManager(int limit) : limit_(std::clamp(limit, 0, kMaxPicks)) {}

bool UnitSelectManager::add(UnitIcon* icon, int copy) {
    if (!icon || icon->isCheck() || getSelectedNum() >= limit_) return false;
    SpriteInfo pick;
    if (!pick.attachToIcon(icon, copy, getSelectedNum())) return false;
    picks_.push_back(std::move(pick));
    return true;
}

bool UnitSelectManager::remove(UnitIcon* icon, int copy) {
    const int dropped = getIndex(icon, copy);
    if (dropped < 0) return false;
    icon->checkOff();
    picks_.erase(picks_.begin() + dropped);
    for (int index = dropped; index < getSelectedNum(); ++index) {
        SpriteInfo& pick = picks_[index];
        if (pick.icon) pick.attachToIcon(pick.icon.get(), pick.quantityIndex, index);
    }
    return true;
}

void UnitSelectManager::removeAll() {
    detachAll();
    picks_.clear();
}

void UnitSelectManager::toggle(UnitIcon* icon, int copy, std::vector<UserCardInfo>& picks) {
    const int index = getIndex(icon, copy);
    if (remove(icon, copy))
        picks.erase(picks.begin() + index);
    else if (add(icon, copy))
        picks.push_back(icon->getCard());
}

void UnitSelectManager::detachAll() {
    for (SpriteInfo& pick : picks_) pick.detachFromIcon();
}

void UnitSelectManager::attach(UnitIcon* icon, int copy) {
    if (!icon || icon->isCheck()) return;
    const auto waiting = std::ranges::find_if(
        picks_, [&](const SpriteInfo& pick) { return !pick.icon && pick.unitId == icon->getCard().id; });
    if (waiting != picks_.end())
        waiting->attachToIcon(icon, copy, static_cast<int>(waiting - picks_.begin()));
}

int UnitSelectManager::getIndex(const UnitIcon* icon, int copy) const {
    const auto found = std::ranges::find_if(picks_, [&](const SpriteInfo& pick) {
        return pick.icon.get() == icon && pick.quantityIndex == copy;
    });
    return icon && found != picks_.end() ? static_cast<int>(found - picks_.begin()) : -1;
}
