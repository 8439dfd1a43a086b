// A player at the panel of the phone's store, which opens for every payment that the test has not scripted.
// Scripts are orders: player.order("store payment usual") pays the next one without asking.
#pragma once

#include "phone/window/overlay.h"
#include "phone/window/running_phone.h"
#include "play/steps.h"

namespace play {

using StoreButton = phone::window::Overlay::StoreButton;

inline bool isStorePanelOpen(Player& player) {
    return player.inside([] { return driver().getPhone().getPhone().screen.payment.has_value(); });
}

// Waits for the panel, and taps.
inline void answerStore(Player& player, StoreButton button, Line line = Line::current()) {
    player.waitUntil([&] { return isStorePanelOpen(player); }, "the store's panel", kDefaultTimeout, line);
    player.savePicture("store");
    player.tap(player.inside(
        [](int which) {
            const engine::Rect place = phone::window::Overlay::buttonArea(StoreButton(which));
            return engine::Point(place.getMidX(), place.getMidY());
        },
        int(button)));
}

// Through the shop's list of points, and back to the list below the shop: whether that shows its bar again.
inline testing::AssertionResult showsBarAfterStore(Player& player) {
    press(player, "shop_btn_top_0001.png");
    player.waitFor(picture("cmn_btn_kessan.png"));
    press(player, kBack);
    press(player, kBack);
    player.fingerDown(kAnywhere);
    player.pass(0.5f);
    const testing::AssertionResult result = player.sees(picture("cmn_popup_scrollbar_top.png"));
    player.fingerUp(kAnywhere);
    return result;
}

}  // namespace play
