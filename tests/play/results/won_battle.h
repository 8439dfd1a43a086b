// Helpers for the tests of the result pages: a one-round battle that the robot wins, and a result with
// content for every page.
#pragma once

#include "battle/results/battle_result_layer.h"
#include "play/home.h"

namespace play {

inline constexpr engine::Point kEmptyPageSpot{300, 130};  // no page has a button there

// Plays a battle up to and including the last hit.
void winBattle(AtHome& home);
void awaitVictoryText(Player& player);

// ---- Within `Player::inside` only

// Returns a result with content for every page. The MVP gains two levels, another unit gains one, and the
// player gains two ranks. The quest is cleared for the first time with a new best ranking. The bonuses and
// the drops each contain a new unit, and the supporter isn't a friend yet.
BattleClearResultData richResult();
// Adds a unit with this card id to the box, as if the server had sent an update, and returns it as a reward.
ResultGetItemInfo droppedUnit(std::uint64_t cardId, bool isNew);
ResultGetItemInfo droppedItem(int itemId, int rarity = 1);

// Replaces the visible result pages with the pages for this result.
BattleResultLayer* showPages(const BattleClearResultData& result,
                             BattleResultLayer::PlayMode mode = BattleResultLayer::PlayMode::Single);
// Taps the button that continues, or an empty spot if there is no such button. No time passes.
void tapToContinue();

}  // namespace play
