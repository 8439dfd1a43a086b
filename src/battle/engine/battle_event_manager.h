// Events that reach the context beside its states' own flow. They are queued, and delivered at the start of
// the next frame. GL thread.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

enum class EBattleEventId {
    kWaitingFriendAttack,  // another member is about to move
    kNotWaitingFriendAttack,
    kLeaveSessionFromHost,
    kLeaveSessionFromGuest,
};

struct BattleEvent {
    EBattleEventId id{};
    std::string userCode{};  // of the guest who left
};

// Marks who observes.
class BattleEventFuncTarget {};

class BattleEventManager {
public:
    using Function = std::function<void(const BattleEvent&)>;

    void postEvent(BattleEvent event) { queue_.push_back(std::move(event)); }
    // Who is added twice is called twice.
    void addObserver(EBattleEventId id, const BattleEventFuncTarget* target, Function function);
    void removeObserver(EBattleEventId id, const BattleEventFuncTarget* target);
    // What an observer posts waits for the next call; who is removed meanwhile hears no more.
    void dispatchEvent();

private:
    struct BattleEventObserver {
        const BattleEventFuncTarget* target;
        Function function;
    };

    void performCallFunc(const BattleEvent& event);

    std::vector<BattleEvent> queue_;
    std::map<EBattleEventId, std::vector<std::shared_ptr<BattleEventObserver>>> observers_;
};
