// How a screen tells the player something that he can only take note of, and how it asks him before it acts.
// The dialog locks `over`, and calls nobody when it goes with `over` unanswered.
#pragma once

#include "app/dialogs/quib_dialog.h"
#include "app/scene/qv_scene.h"
#include "client/base/language_manager.h"

inline constexpr int kTextConnectionError = 47;

// `then` runs when the dialog has closed.
void showMessageDialog(engine::Node* over, const std::string& text, std::function<void()> then = {},
                       int zOrder = QuibDialog::kTopmost, int tag = QuibDialog::kTopmost);
// The door's scene takes this one's place when the dialog has closed. With a null door the player stays.
void showMessageDialog(tamselBase::QVSceneBaseLayer* scene, const std::string& text, SceneDoor then);

void showConnectionError(tamselBase::QVSceneBaseLayer* scene, SceneDoor then = doorOf<MyPageScene>);

// No and yes. The title may be empty.
void showQuestionDialog(engine::Node* over, const std::string& question, const std::string& title,
                        std::function<void()> onYes);
