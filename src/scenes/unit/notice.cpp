#include "scenes/unit/notice.h"

#include <algorithm>

#include "app/requests/tell_player.h"
#include "client/http/http_reply.h"

using tamselBase::QVSceneBaseLayer;

void showNotice(engine::Node* scene, const std::string& title, const std::string& text,
                CommonPopupLayer::CloseHandler closed) {
    CommonPopupLayer* const popup = CommonPopupLayer::create();
    popup->setPopupTitle(title);
    popup->setPopupContentText(text);
    popup->setDeprecatedCloseButtonDelegate(std::move(closed));
    popup->showPopup(scene);
}

bool explainRefusal(QVSceneBaseLayer* scene, const HttpReply& reply, std::span<const KnownRefusal> known) {
    const auto refusal = std::ranges::find(known, reply.getErrorResponseCode(), &KnownRefusal::code);
    if (refusal == known.end()) return false;
    tellPlayer(scene, say(refusal->text), refusal->then ? *refusal->then : nullptr);
    return true;
}
