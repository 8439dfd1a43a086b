// The message dialog: a text with one or two buttons over a screen that is locked meanwhile. Its handler is
// called once, when it has closed, and reads the answer from it. The two usual cases take one line, with
// app/requests/message_dialogs.h.
//
//     QuibDialog* dialog = QuibDialog::createDialog(LanguageManager::getStr(kReallyLeave));
//     dialog->mSetTarget([this](QuibDialog* closed) { if (closed->isYes()) leave(); });
//     dialog->mShowDialog(this);
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/dialogs/modal.h"
#include "app/widgets/interaction_control.h"
#include "engine/ui/menu.h"

class QuibDialog : public engine::ColorLayer {
public:
    static constexpr float DIALOG_SIZE_WIDTH = 300, DIALOG_SIZE_HEIGHT = 200;
    static constexpr int DIALOG_LINE_COUNT = 6;
    static constexpr float DIALOG_FONT_SIZE = 12;  // of captions
    static constexpr const char* DIALOG_FONT_NAME = "NotoSansThai-Bold";
    static constexpr int DIALOG_MENU_TOUCH_PRIORITY = -1024;
    static constexpr int kTopmost = 99999999;       // the usual z and tag
    static constexpr int kUnlockedTag = 100000000;  // layers with it go on taking touches under a dialog

    enum Answer { kUnanswered = -1, kNo = 0, kYes = 1 };  // OK is yes, the back key no
    using Handler = std::function<void(QuibDialog*)>;

    // No and yes. Their pictures carry the words: `first` and `second` are not shown.
    static QuibDialog* createDialog(const std::string& text);
    static QuibDialog* createDialog(const std::string& text, const std::string& first,
                                    const std::string& second);
    static QuibDialog* createDialogWithTitle(const std::string& text, const std::string& title);
    static QuibDialog* createDialogWithTitle(const std::string& text, const std::string& title,
                                             const std::string& first, const std::string& second);
    static QuibDialog* createDialogOK(const std::string& text);
    static QuibDialog* createDialogOK(const std::string& text, const std::string& caption);
    bool init() override;

    // ---- The handler. Its target is not kept alive: one that may die first takes it back with null.
    void mSetTarget(Handler handler) { handler_ = std::move(handler); }
    template <class Target, class Owner, class Sender>
    void mSetTarget(Target* target, void (Owner::*function)(Sender*)) {
        const engine::Callback<void(Sender*)> callback(target, function);
        mSetTarget(callback ? Handler(callback) : Handler());
    }
    bool mIsCallback() const { return handler_ != nullptr; }

    // ---- Showing
    void mSetInteractionControl(bool locks) { locks_ = locks; }
    void mSetGrayOut(bool dims) { dims_ = dims; }
    void mShowDialog(engine::Node* node, int zOrder = kTopmost, int tag = kTopmost);

    // ---- Closing, by the buttons or by code; the first answer stands.
    void mCallBackYes(engine::Object* sender = nullptr) { close(kYes); }
    void mCallBackNo(engine::Object* sender = nullptr) { close(kNo); }
    void keyBackClicked() override;
    Answer getAnswer() const { return answer_; }
    bool isYes() const { return answer_ == kYes; }

    // Of all that it holds.
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    // One that is removed unanswered unlocks its screen and calls nobody.
    void cleanUp() override;

protected:
    // Its buttons work only while the dialog is fully open, and go when it closes.
    void adoptMenu(engine::Menu* menu);
    // The same for buttons that are placed in the window.
    void mAddMenu(const std::vector<engine::MenuItem*>& items);
    engine::Point mGetDialogPoint() const;

    bool isAnswered() const { return phase_ >= modal::Phase::Closing; }
    void mScaleClose();

private:
    void mScaleOpen();
    void mEnableMenuButton();
    void close(Answer answer);
    void mRemove();

    InteractionLock lock_;
    Handler handler_;
    std::vector<engine::Ref<engine::Menu>> menus_;
    modal::Phase phase_ = modal::Phase::Opening;
    Answer answer_ = kUnanswered;
    unsigned char opacity_ = 0;
    bool locks_ = true, dims_ = true;
};

// Tells that the phone's clock differs from the server's. The caller shows it.
QuibDialog* createJetLagPopup(QuibDialog::Handler handler);
template <class Target, class Function>
QuibDialog* createJetLagPopup(Target* target, Function function) {
    QuibDialog* const dialog = createJetLagPopup(nullptr);
    dialog->mSetTarget(target, function);
    return dialog;
}
