#include "scenes/unit/notice.h"

#include <algorithm>

#include "app/requests/http_jsonloader_delegate.h"
#include "app/requests/tell_player.h"

using tamselBase::QVSceneBaseLayer;

void showNotice(engine::Node* scene, const std::string& title, const std::string& text,
                CommonPopupLayer::CloseHandler closed) {
    CommonPopupLayer* const popup = CommonPopupLayer::create();
    popup->setPopupTitle(title);
    popup->setPopupContentText(text);
    popup->setDeprecatedCloseButtonDelegate(std::move(closed));
    popup->showPopup(scene);
}

void explainFailure(QVSceneBaseLayer* scene, int text, SceneDoor then) {
    tellPlayer(scene, say(text), then);
    HttpJsonloader::restartConnectionQueueWithReset();
}

bool explainRefusal(QVSceneBaseLayer* scene, const HttpReply& reply, std::span<const KnownRefusal> known) {
    const auto refusal = std::ranges::find(known, reply.getErrorResponseCode(), &KnownRefusal::code);
    if (refusal == known.end()) return false;
    explainFailure(scene, refusal->text, refusal->then ? *refusal->then : nullptr);
    return true;
}
