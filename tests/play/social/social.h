// Steps that the walks through profile, friends, gifts and missions share.
#pragma once

#include "engine/ui/edit_box.h"
#include "play/home.h"
#include "play/scenes.h"

namespace play {

// A button of a dialog or a popup, which works only when that is fully open.
inline void answer(Player& player, const char* button = "cmn_btn_ok.png", Line line = Line::current()) {
    player.waitFor(picture(button, line));
    player.pass(1);
    player.tap(picture(button, line));
    player.waitUntilGone(picture(button, line));
    player.pass(0.45);  // it closes
}

// Of the screen at rest.
inline void look(Player& player, const std::string& name) {
    player.pass(1);
    player.savePicture("look_" + name);
}

// Over what the field holds.
inline void typeAnew(Player& player, const std::string& text) {
    player.inside([] { static_cast<engine::EditBox*>(node(ofClass("EditBox")))->setText(""); });
    if (text.empty()) return;
    player.tap(ofClass("EditBox"));
    player.type(text);
    player.pressReturn();
}

}  // namespace play
