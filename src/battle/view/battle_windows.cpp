#include "battle/view/battle_windows.h"

#include "app/dialogs/popup_frames.h"
#include "battle/view/battle_view_controller.h"

using namespace engine;

namespace Battle {

std::string messageOf(const BattleViewContext& context, Message message) {
    const auto index = static_cast<std::size_t>(message);
    return index < context.getMessages().size() ? context.getMessages()[index] : std::string();
}

// Doesn't use printf, because a format string must not come from a file.
std::string messageOf(const BattleViewContext& context, Message message, int number) {
    constexpr std::string_view kPlaceholder = "%d";
    std::string text = messageOf(context, message);
    if (const std::size_t at = text.find(kPlaceholder); at != std::string::npos)
        text.replace(at, kPlaceholder.size(), std::to_string(number));
    return text;
}

Layer* addDimming(Node* parent, const screen::Placement& placement) {
    constexpr ColorA kHalfDark{0, 0, 0, 128};
    return screen::add(parent, ColorLayer::create(kHalfDark), placement);
}

void addWindow(Node* parent, const BattleViewContext& context, Node* content,
               const std::vector<MenuItem*>& buttons, int z) {
    screen::add(addDimming(parent, {.z = z}),
                ZQDialogCommonLayout::buildPopup("", content, ZQDialogCommonLayout::createMenu(buttons)),
                {.at = context.getViewController()->getCenterPosition()});
}

}  // namespace Battle
