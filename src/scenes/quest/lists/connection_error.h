// How both lists end when a request fails: a dialog that leads home.
#pragma once

#include "app/dialogs/quib_dialog.h"
#include "app/scene/doors.h"
#include "client/base/language_manager.h"

template <class Scene>
void showConnectionError(Scene* scene) {
    constexpr int kTextConnectionError = 47;
    QuibDialog* const dialog = QuibDialog::createDialogOK(LanguageManager::getStr(kTextConnectionError));
    dialog->mSetTarget([](QuibDialog*) { Scene::template replaceScene<MyPageScene>(); });
    dialog->mShowDialog(scene);
}
