// What the forms of the login, the registration and the data transfer are made of: fields and buttons that
// are known by their tags, and one red line that says what is wrong.
#pragma once

#include <string>

#include "app/widgets/form_controls.h"

// Who shows a form hears of its buttons here.
class AccountUtilityDelegate {
public:
    virtual ~AccountUtilityDelegate() = default;
    virtual void cancelCallback() = 0;
    virtual void submitCallback() = 0;
    // The OK of a form that has told of its success.
    virtual void convertCompleteCallback() {}
};

// The publisher's style.
namespace plmStyle {
inline constexpr engine::Size kButtonSize{93, 38};
inline constexpr float kButtonX = 48;  // of a pair, from the middle
inline constexpr ControlStyle kCancel{"plm_btn_cancel.png", kButtonSize}, kOk{"plm_btn_ok.png", kButtonSize};
inline constexpr ControlStyle kField{"plm_form.png", {216.5f, 27}};
}  // namespace plmStyle

// `x` counts from the middle of the window.
engine::Point fromMiddle(float x, float y);

class AccountForm : public engine::Layer {
public:
    // In place of the one before, until the form is submitted again.
    void showErrorMessage(const std::string& text);

    AccountUtilityDelegate* delegate = nullptr;  // not owned

protected:
    struct Field {
        int tag;
        float y;
        int maxLength;
        engine::EditBoxInputMode mode = engine::EditBoxInputMode::SingleLine;
        bool masked = false;
    };

    struct ErrorLine {
        int tag;
        float y;
        engine::Color color{255, 0, 0};
    };

    explicit AccountForm(const ErrorLine& error) : error_(error) {}

    // In the middle of the window.
    void addField(const Field& field, const ControlStyle& style);
    // Empty when the field is gone.
    std::string textOf(const Field& field) const;
    void setupCancelButton(const ControlStyle& style, const engine::Point& place, int tag);
    void setupSubmitButton(const ControlStyle& style, const engine::Point& place, int tag);

private:
    void localCancelCallback(Object*, engine::ControlEvent);
    void localSubmitCallback(Object*, engine::ControlEvent);

    const ErrorLine error_;
};
