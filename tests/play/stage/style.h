// The stage's look: its colours, texts, panels and buttons, and its words in the player's language.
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
// In the player's language.
std::string translate(const Words& words);

// `width` 0: one line, as wide as it is; else it wraps there.
engine::TextLabel* text(const std::string& words, float size, engine::Color color = kInk, float width = 0,
                        engine::TextAlignment alignment = engine::TextAlignment::Center);
// A stretched picture, standing on its lower left corner.
engine::NinePartSprite* stretched(const std::string& picture, const engine::Size& size);

enum class ButtonStyle { Strong, Calm };
// Sounds when it is pressed.
engine::MenuItemSprite* button(const std::string& caption, const engine::Size& size,
                               engine::MenuItem::Handler handler, ButtonStyle style = ButtonStyle::Strong);
// On and off; the sender of the handler is a MenuItemToggle.
engine::MenuItemToggle* onOff(bool on, engine::MenuItem::Handler handler);
// Its items count from the parent's lower left corner.
engine::Menu* menu(const std::vector<engine::MenuItem*>& items);

// One of the stage's sounds, "stage_tap.ogg" for instance.
void playSound(const std::string& name);

}  // namespace stage
