// How the unit screens tell why something cannot be done, or what came of it.
#pragma once

#include "app/dialogs/common_popup_layer.h"

// The title may be empty.
inline void showNotice(engine::Node* scene, const std::string& title, const std::string& text,
                       CommonPopupLayer::CloseHandler closed = {}) {
    CommonPopupLayer* const popup = CommonPopupLayer::create();
    popup->setPopupTitle(title);
    popup->setPopupContentText(text);
    popup->setDeprecatedCloseButtonDelegate(std::move(closed));
    popup->showPopup(scene);
}
