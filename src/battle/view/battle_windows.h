// What the windows over the battle have in common: the dark behind them, their sentences, and the frame in
// the middle of the screen.
#pragma once

#include <string>

#include "app/widgets/screen.h"

class BattleViewContext;

namespace Battle {

inline constexpr engine::Color kGold{232, 165, 56};

// By their place in the battle's file of messages.
enum class Message {
    IfYouGiveUp,
    YouLoseAll,
    GiveUp,
    ContinueFor,
    HpRestored,
    PartyReturns,
    LossWarning,
    CurrentAmount,
    UseToContinue,
    GoToShop,
    YouAllLoseAll,
};

// Empty when the file is too short.
std::string messageOf(const BattleViewContext& context, Message message);
// With the number in the place of its "%d".
std::string messageOf(const BattleViewContext& context, Message message, int number);

// As large as the screen.
engine::Layer* addDimming(engine::Node* parent, const screen::Placement& placement = {});
// In the middle of a dimming of its own, with a row of buttons below the content.
void addWindow(engine::Node* parent, const BattleViewContext& context, engine::Node* content,
               const std::vector<engine::MenuItem*>& buttons, int z = 0);

}  // namespace Battle
