// What stands around the content of the menu's screens.
#pragma once

#include "app/chrome/header_view.h"
#include "app/scene/qv_scene.h"

// Header, the footer with the menu tab lit, and the sparkle under the finger. Background and content go at
// z 0.
struct MenuFrame {
    static constexpr int kAboveAllZ = 4;

    void addTo(tamselBase::QVSceneBaseLayer* scene) const;

    HeaderView::TitleBarType title;
    engine::MenuItem::Handler back{};  // of a back button and the back key; empty: neither
    bool sparkles = true;
};
