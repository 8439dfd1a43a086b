// The form into which a player types the user code and the password that another device was given.
#pragma once

#include "scenes/boot/accounts/account_form.h"

class AccountSigninForm : public AccountForm {
public:
    static AccountSigninForm* createEditBox();
    AccountSigninForm();

    // The user code.
    std::string getMailFormText() const { return textOf(kUserCode); }
    std::string getPassFormText() const { return textOf(kPassword); }
    // The text and an OK take the place of all that is on the panel.
    void showSuccess(const std::string& text);

private:
    static constexpr Field kUserCode{
        .tag = 1, .y = 302, .maxLength = 250, .mode = engine::EditBoxInputMode::Numeric};
    static constexpr Field kPassword{.tag = 3, .y = 252, .maxLength = 250, .masked = true};

    bool init() override;
    void showConfirmDialog();
    void addNotice(const std::string& text, float top, float height, int tag);
    void addCaptionedField(const Field& field, int caption);
    void localCompleteCallback(Object*, engine::ControlEvent);
};
