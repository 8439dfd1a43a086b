// Says that a request will be tried again. Its only answer is OK, also by the back key: the queue waits for
// it.
#pragma once

#include "app/dialogs/dialog_kinds.h"
#include "app/requests/http_retry_popup_listener.h"

class HttpRetryPopup : public QuibDialogCommonLayout {
public:
    // The caller shows it. The listener is not kept: it is the scene on which the popup shows.
    static HttpRetryPopup* createDialogOK(HttpRetryPopupListener* listener, const std::string& text);
    void keyBackClicked() override { callbackButton(nullptr); }

private:
    MenuItems mCreateMenuItems() override;
    void callbackButton(engine::Object* sender);

    HttpRetryPopupListener* listener_ = nullptr;
};
