// What stands around the content of the menu's screens, and how they ask before a step.
#pragma once

#include "app/chrome/header_view.h"
#include "app/dialogs/quib_dialog.h"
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

// Shows a dialog with no and yes, whose target the caller sets; `question` and `title` are UI texts.
QuibDialog* showQuestion(engine::Node* scene, int question, int title);
