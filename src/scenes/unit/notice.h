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

// ---- For httpErrorCallback. Each shows a dialog and lets the queue run again.

// The door's scene, if there is one, takes this one's place afterwards.
void explainFailure(tamselBase::QVSceneBaseLayer* scene, int text, SceneDoor then = nullptr);

struct KnownRefusal {
    int code, text;
    const SceneDoor* then = nullptr;
};
// False, and nothing happens, unless the reply has one of these codes.
bool explainRefusal(tamselBase::QVSceneBaseLayer* scene, const HttpReply& reply,
                    std::span<const KnownRefusal> known);
