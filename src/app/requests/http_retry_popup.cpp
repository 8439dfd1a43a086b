#include "app/requests/http_retry_popup.h"

#include "app/widgets/screen.h"

using namespace engine;

HttpRetryPopup* HttpRetryPopup::createDialogOK(HttpRetryPopupListener* listener, const std::string& text) {
    return createWith<HttpRetryPopup>([&](HttpRetryPopup& popup) {
        if (!popup.init()) return false;
        popup.listener_ = listener;
        popup.mCreateLayout(text);
        return true;
    });
}

HttpRetryPopup::MenuItems HttpRetryPopup::mCreateMenuItems() {
    constexpr float kOffsetUp = 20;
    ZQButton* const ok =
        modal::createButton("cmn_btn_ok.png", {this, &HttpRetryPopup::callbackButton}, kYesButtonTag);
    ok->setPosition(screen::centre().x, mGetMenuPositionY() + kOffsetUp);
    return {ok};
}

void HttpRetryPopup::callbackButton(Object* sender) {
    if (isAnswered()) return;
    mCallBackYes(sender);
    if (listener_) listener_->callbackRetryOK();
}
