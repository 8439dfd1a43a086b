#include "battle/engine/battle_event_manager.h"

#include <utility>

void BattleEventManager::addObserver(EBattleEventId id, const BattleEventFuncTarget* target,
                                     Function function) {
    observers_[id].push_back(
        std::make_shared<BattleEventObserver>(BattleEventObserver{target, std::move(function)}));
}

void BattleEventManager::removeObserver(EBattleEventId id, const BattleEventFuncTarget* target) {
    std::erase_if(observers_[id], [target](const auto& observer) { return observer->target == target; });
}

void BattleEventManager::dispatchEvent() {
    for (const BattleEvent& event : std::exchange(queue_, {})) performCallFunc(event);
}

void BattleEventManager::performCallFunc(const BattleEvent& event) {
    const auto& observers = observers_[event.id];
    const std::vector<std::weak_ptr<BattleEventObserver>> atStart(observers.begin(), observers.end());
    for (const auto& entry : atStart)
        if (const auto observer = entry.lock()) observer->function(event);
}
