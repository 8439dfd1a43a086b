// Functions that show notices on the unit screens, such as errors and results.
#pragma once

#include <span>
#include <string>

#include "app/dialogs/common_popup_layer.h"
#include "app/scene/qv_scene.h"

enum class Text : int;
class HttpReply;

// The title may be empty.
void showNotice(engine::Node* scene, const std::string& title, const std::string& text,
                CommonPopupLayer::CloseHandler closed = {});

struct KnownRefusal {
    int code;
    Text text;
    const SceneDoor* then = nullptr;  // the scene to open after the notice, or null
};
// Tells the player why the server has refused the request. Returns false and does nothing if the error code
// isn't in `known`. Call this from `httpErrorCallback`.
bool showRefusal(tamselBase::QVSceneBaseLayer* scene, const HttpReply& reply,
                 std::span<const KnownRefusal> known);
