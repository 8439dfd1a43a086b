// A popup which says that a request will be retried. The queue is paused until the player answers, so there
// is only an OK button, and the back key counts as OK.
#pragma once

#include "app/dialogs/dialog_kinds.h"
#include "app/requests/http_retry_popup_listener.h"

class HttpRetryPopup : public QuibDialogCommonLayout {
public:
    // The caller has to show the popup. `listener` isn't retained, because it is the scene that the popup is
    // shown on.
    static HttpRetryPopup* createDialogOK(HttpRetryPopupListener* listener, const std::string& text);
    void keyBackClicked() override { callbackButton(nullptr); }

private:
    MenuItems mCreateMenuItems() override;
    void callbackButton(engine::Object* sender);

    HttpRetryPopupListener* listener_ = nullptr;
};
