// The members of a room in their battle, each a game of its own with a robot's hands, all at one pace.
//
//     Party party({.players = 3});
//     party.enter(Foe::Tough);
//     party.playUntilTurnOf(2);
//     party.kill(2);
#pragma once

#include <set>

#include "play/battle.h"
#include "play/lockstep_group.h"
#include "play/rooms.h"
#include "play/steps.h"

namespace play {

inline constexpr int kHost = 0;
inline constexpr float kFrameRate = 20;  // a move has its steps at any rate, and waiting costs a third
inline constexpr float kTimeToAct = 60;  // seconds

// Each floor is without a gap, and on it is one enemy.
enum class Foe {
    Tough,   // until it is weakened; it hardly hurts
    Deadly,  // its first blow fells the party
};

class Party : public PlayerGroup {
public:
    static constexpr int kNobody = -1;

    explicit Party(Options options);

    // As the room's screens would: all may go to the loading screen.
    void prepare(Foe foe, int floors = 1);
    // From there until the host's first turn.
    void begin();
    // Both. The line is the first guest's.
    void enter(Foe foe, const BrokerRelay* line = nullptr);
    // The same through the room's screens, where a watchword brings them together.
    void enterByWatchword(Foe foe, const BrokerRelay& line);
    // For those who have come to the loading screen by the room's.
    void startLockstep();
    // Meanwhile a game has no frames but those that the test gives it.
    void withoutLockstep(const std::function<void()>& doing);

    // ---- Playing. Those who are not `present` go on by themselves, if they live.
    // Whose turn it is; kNobody when the battle is decided for all.
    int awaitTurn();
    void act(int member);
    // A flick, and no smash.
    void flick(int member);
    void playUntilTurnOf(int member);
    void playToTheEnd();
    // In the player's turn: the next blow will be the enemy's last.
    void weakenFoe();
    void kill(int member);
    // A wait in which nothing happens.
    void skip(float seconds);

    // ---- Ends
    void confirm(int member, const std::string& partOfDialog, float timeout = kDefaultTimeout);
    // `expectedText`: a part of what he reads before he agrees.
    void giveUpByMenu(int member, const std::string& expectedText = "");
    // All who are present go through the last pages at the same time.
    void leave();

    // His screen may go dark.
    bool sleepAllowed(int member);
    // Those who are present have agreed at every moment that they have all seen. Gives how many there were.
    int expectAgreement();

    std::set<int> present;

private:
    std::string challengesOf(const std::string& room) const;
    Player& anyone() { return (*this)[*present.begin()]; }

    LockstepGroup lockstep_;
    const std::int64_t quest_;
};

}  // namespace play
