#include "scenes/unit/notice.h"

#include <algorithm>

#include "app/requests/message_dialogs.h"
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

bool showRefusal(QVSceneBaseLayer* scene, const HttpReply& reply, std::span<const KnownRefusal> known) {
    const auto refusal = std::ranges::find(known, reply.getErrorResponseCode(), &KnownRefusal::code);
    if (refusal == known.end()) return false;
    showMessageDialog(scene, localizedText(refusal->text), refusal->then ? *refusal->then : nullptr);
    return true;
}
