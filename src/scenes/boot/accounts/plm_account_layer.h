// The base of the publisher's login and registration, which lie over the title: a form is checked and sent
// once, a refusal stands in the form, and an account that was accepted starts the boot again.
#pragma once

#include <initializer_list>

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"
#include "scenes/boot/accounts/account_form.h"

class CommonPopupContentLayerDelegate;

class PlmAccountLayer : public ZQBaseScene<PlmAccountLayer>,
                        public HttpJsonloaderDelegate<PlmAccountLayer>,
                        AccountUtilityDelegate {
public:
    // Is told when the player cancels, and removes the layer. Not owned.
    CommonPopupContentLayerDelegate* listener = nullptr;

protected:
    struct Kind {
        const char* screenName;
        int cancelCode;
        HttpTag tag;
        std::string_view accepted;  // the reply's "message"
    };
    struct Check {
        bool passed;
        int complaint;  // a text's id
    };

    explicit PlmAccountLayer(const Kind& kind) : kind_(kind) {}

    void showConvert(AccountForm* form);
    // Checks what was typed, and sends it.
    virtual void submitConvertForm() = 0;
    // Stores the account that was sent: the fields may have changed since.
    virtual void successConvert(JSON::Value reply) = 0;

    // Shows the complaint of the first that failed.
    bool passes(std::initializer_list<Check> checks);
    void send(const std::string& url, const std::string& body);

private:
    enum class State { kInput, kSent, kAccepted };

    void submitCallback() override;
    void cancelCallback() override;
    void keyBackClicked() override { cancelCallback(); }

    void httpSuccessCallback(HttpConnector* connector) override;
    void httpAutoRetryCallbackUpdate(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector*) override;
    void enterState(State state);

    const Kind kind_;
    State state_ = State::kInput;
    AccountForm* form_ = nullptr;  // its child
};
