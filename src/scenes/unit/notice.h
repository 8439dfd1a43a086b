// How the unit screens tell why something cannot be done, by their own rules or by the server's, or what came
// of it.
#pragma once

#include <span>
#include <string>

#include "app/dialogs/common_popup_layer.h"
#include "app/scene/qv_scene.h"

class HttpReply;

// The title may be empty.
void showNotice(engine::Node* scene, const std::string& title, const std::string& text,
                CommonPopupLayer::CloseHandler closed = {});

struct KnownRefusal {
    int code, text;
    const SceneDoor* then = nullptr;  // whose scene takes this one's place afterwards
};
// For httpErrorCallback. False, and nothing happens, unless the reply has one of these codes.
bool showRefusal(tamselBase::QVSceneBaseLayer* scene, const HttpReply& reply,
                 std::span<const KnownRefusal> known);
