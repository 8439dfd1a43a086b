// How a screen tells the player something that he can only take note of.
#pragma once

#include "app/dialogs/quib_dialog.h"
#include "app/scene/qv_scene.h"
#include "client/base/language_manager.h"

inline constexpr int kTextConnectionError = 47;

// With a door, its scene takes this one's place when the dialog has closed.
inline void tellPlayer(tamselBase::QVSceneBaseLayer* scene, const std::string& text,
                       SceneDoor then = nullptr) {
    QuibDialog* const dialog = QuibDialog::createDialogOK(text);
    if (then)
        dialog->mSetTarget([=](QuibDialog*) { scene->leave(scene, tamselBase::Transition::Replace, then); });
    dialog->mShowDialog(scene);
}

inline void showConnectionError(tamselBase::QVSceneBaseLayer* scene, SceneDoor then = doorOf<MyPageScene>) {
    tellPlayer(scene, LanguageManager::getStr(kTextConnectionError), then);
}
