// The short way into a battle: from a start document through the loader to the board, without the quest's
// screens. play/robot.h plays it.
//
//     AtHome home;
//     enterBattle(home.player, startOf(home, kFirstQuest));
//     EXPECT_TRUE(playBattle(home.player).won);
//     leaveBattle(home.player);
#pragma once

#include "play/home.h"

namespace play {

inline constexpr std::int64_t kFirstQuest = 1000101, kFirstBossQuest = 1000103, kLastQuest = 1002003;
inline constexpr int kQuestsPerStage = 100;  // of their ids

// What a start asks for: the player's deck and his first friend.
server::Json teamOf(LocalServer& server, const LocalServer::Player& account);

// What the server prepares and starts for the player's first team and his first friend. He is given whatever
// the quest asks for. Change the document as the test needs; its "challenge_id" seeds the battle.
server::Json startOf(AtHome& home, std::int64_t quest);

// That start with one floor without a gap, and on it one enemy who acts at every so many turns.
struct LoneEnemy {
    static constexpr int kPlenty = 10'000'000;
    int hitPoints, attack, interval = 1;
};
server::Json withLoneEnemy(const LoneEnemy& foe, server::Json start);

// All that can be played alone, the towers first. They are open from now on.
std::vector<std::int64_t> soloQuests(AtHome& home);
// His team and his supporter become what a player has who comes this far without paying and without repeats,
// and his boxes have room for all that he wins.
void raiseTeamFor(AtHome& home, std::int64_t quest);

// From the scene that shows, in a game that has come home once. The first round is opening then.
void enterBattle(Player& player, const server::Json& start);
// The name of the battle's state, or "no battle".
std::string battleState(Player& player);
void waitForState(Player& player, const std::string& name, Line line = Line::current());

// Without a blow.
void defeatParty(Player& player);
// The offer to continue, and the yes to its price.
void payForContinue(LocalServer& server, Player& player, Line line = Line::current());
// Until it stands again.
void awaitRevival(Player& player, Line line = Line::current());

// After its end: declines to continue and closes what follows, until the battle's scene is gone.
void leaveBattle(Player& player);
// The same, until nothing is left to close and the loading cover has come.
void readResult(Player& player);

}  // namespace play
