// Plays a battle as a person does, by touches alone: picks a unit, readies its Killer Move, pulls it back,
// lets go, and taps when the enemy is in reach. It looks at the board, but foresees no bounce and misses a
// little. One seed makes the same touches in the same frames of the same battle.
//
//     const Outcome outcome = playBattle(player, {.seed = 7, .fidgets = true});
//     player.inside([] { Robot robot; robot.awaitTurn(); robot.flick(*unit, 90); robot.smashAt(12); });
#pragma once

#include <functional>
#include <random>
#include <string>
#include <vector>

#include "play/player.h"

class BattleUnitData;

namespace play {

struct PlayStyle {
    unsigned seed = 1;
    // Taps anywhere at any time, opens menus, drops its aim, and leaves for another app.
    bool fidgets = false;
};

struct Outcome {
    bool won = false;
    int round = 0;
    int flicks = 0;
    int partyHp = 0, partyMaxHp = 0;
    int frames = 0;
};

// Until the last round is won or the party is down. A battle that stands still ends the test.
Outcome playBattle(Player& player, const PlayStyle& playStyle = {});

// Within `Player::inside` only.
class Robot {
public:
    explicit Robot(const PlayStyle& playStyle = {}) : playStyle_(playStyle), random_(playStyle.seed) {}

    static bool isOver();
    static bool canPickUnit();

    Outcome playToTheEnd();
    // Until a unit may be taken up, through enemies' moves and changes of floor. False when the battle is
    // over.
    bool awaitTurn();
    // One action of its own choice.
    void act();

    // ---- The single motions. Degrees: 0 to the right, 90 up the board.
    struct Shot {
        BattleUnitData* unit = nullptr;
        float degrees = 0;
    };
    // Straight at the enemy that seems best.
    static Shot chooseShot();
    void flick(const BattleUnitData& unit, float degrees);
    // After so many physics steps of the move; not at all when it ends sooner.
    void smashAt(int step);

    std::function<void()> afterEachFrame;

private:
    void readyKillerMove(const BattleUnitData& unit);
    void smashAtGoodMoment();
    void fidget();
    void closeMenus();

    void tap(engine::Point place);
    void frames(int count = 1);
    float between(float least, float most);

    const PlayStyle playStyle_;
    std::mt19937 random_;
    Outcome outcome_;
};

// Every piece's place and HP, the party's HP and the battle's generator, without losing a bit.
std::string describeBoard();

}  // namespace play
