// A battle of one round that the robot wins, and a result that gives every page something to show.
#pragma once

#include "battle/results/battle_result_layer.h"
#include "play/home.h"

namespace play {

inline constexpr engine::Point kEmptyPageSpot{300, 130};  // no page has a button there

// Until the last blow.
void winBattle(AtHome& home);
void awaitVictoryText(Player& player);

// ---- Within `Player::inside` only

// Two levels for the MVP and one for another unit, two ranks, a best ranking, a first clear, a new unit among
// the bonuses and one among the drops, and a stranger for a supporter.
BattleClearResultData richResult();
// A unit of that card joins the box, as the server's list would bring it.
ResultGetItemInfo droppedUnit(std::uint64_t cardId, bool isNew);
ResultGetItemInfo droppedItem(int itemId, int rarity = 1);

// In the place of those that show.
BattleResultLayer* showPages(const BattleClearResultData& result,
                             BattleResultLayer::PlayMode mode = BattleResultLayer::PlayMode::Single);
// As an impatient player does, without taking time: on the button that goes on, or else anywhere.
void tapToContinue();

}  // namespace play
