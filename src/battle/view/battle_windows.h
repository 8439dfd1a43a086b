// The shared parts of the battle's windows: a dark background layer, the messages, and a frame in the middle
// of the screen.
#pragma once

#include <string>

#include "app/widgets/screen.h"

class BattleViewContext;

namespace Battle {

inline constexpr engine::Color kGold{232, 165, 56};

// Indices into the battle's message file.
enum class Message {
    IfYouGiveUp,
    YouLoseAll,
    FoundSoFar,
    ContinueFor,
    HpRestored,
    PartyReturns,
    LossWarning,
    CurrentAmount,
    UseToContinue,
    GoToShop,
    YouAllLoseAll,
};

// Returns an empty string if the file has no such message.
std::string messageOf(const BattleViewContext& context, Message message);
// Replaces the "%d" in the message with the number.
std::string messageOf(const BattleViewContext& context, Message message, int number);

// Adds a dark layer that covers the entire screen.
engine::Layer* addDimming(engine::Node* parent, const screen::Placement& placement = {});
// Adds a window in the middle of the screen, with a dark layer behind it and a row of buttons below the
// content.
void addWindow(engine::Node* parent, const BattleViewContext& context, engine::Node* content,
               const std::vector<engine::MenuItem*>& buttons, int z = 0);

}  // namespace Battle
