// The look of the stage: colours, text, panels and buttons. Also translates the stage's texts.
#pragma once

#include <string>

#include "engine/nodes/nine_part_sprite.h"
#include "engine/text/text_label.h"
#include "engine/ui/menu.h"

namespace stage {

inline constexpr engine::Color kInk{38, 58, 84}, kSoftInk{104, 122, 142}, kOrange{240, 120, 24},
    kBlue{42, 111, 208}, kGreen{36, 148, 104};

struct Words {
    const char* english;
    const char* thai;
};
// Returns the text in the player's language.
std::string translate(const Words& words);

// Creates a label. If `width` is 0, the text isn't wrapped.
engine::TextLabel* text(const std::string& words, float size, engine::Color color = kInk, float width = 0,
                        engine::TextAlignment alignment = engine::TextAlignment::Center);
// Creates a stretched picture with its anchor point in the lower-left corner.
engine::NinePartSprite* stretched(const std::string& picture, const engine::Size& size);

enum class ButtonStyle { Strong, Calm };
// Creates a button that plays a sound when it is pressed.
engine::MenuItemSprite* button(const std::string& caption, const engine::Size& size,
                               engine::MenuItem::Handler handler, ButtonStyle style = ButtonStyle::Strong);
// Creates an on-off switch. The handler receives the MenuItemToggle as its sender.
engine::MenuItemToggle* onOff(bool on, engine::MenuItem::Handler handler);
// Creates a menu. Item positions are relative to the lower-left corner of the menu's parent.
engine::Menu* menu(const std::vector<engine::MenuItem*>& items);

// Plays one of the stage's sounds, for example "stage_tap.ogg".
void playSound(const std::string& name);

}  // namespace stage
