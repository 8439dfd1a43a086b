// A popup for editing the player's profile. It has either a text field that accepts no emoji, or a set of
// flags for choosing a country. It calls its handler once. The handler has to remove the popup.
#pragma once

#include <string>
#include <string_view>

#include "engine/ui/edit_box.h"

class PopupEditor : public engine::ColorLayer, public engine::EditBoxDelegate {
public:
    class Handler {
    public:
        virtual ~Handler() = default;
        // `text` is the entered text or the code of the chosen country. If the player has pressed the back
        // key, it is empty (with a text field) or the code of the highlighted country (with flags).
        virtual void editFinished(PopupEditor* editor, const std::string& text) = 0;
    };

    // The handler is not owned and may be null. `maxLength` is in characters; a Thai combining mark counts as
    // one.
    static PopupEditor* create(Handler* handler, int maxLength, const std::string& text);
    static PopupEditor* create2(Handler* handler, const std::string& countryCode);

    // Removes all characters that aren't allowed, and truncates the text to `maxLength` characters.
    static std::string filter(std::string_view text, int maxLength);
    // These functions return true if the first character has to be removed, and set `length` to the number of
    // bytes to remove. `byteCount` is the length of the first character in bytes.
    static bool checkEmoji(int* length, std::string_view text, int byteCount);
    static bool checkVariationSelector(int* length, std::string_view text, int byteCount);

    void editBoxEditingDidEnd(engine::EditBox* box) override;
    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void keyBackClicked() override;

private:
    using ColorLayer::init;
    bool init(int maxLength, const std::string& text);
    bool init2(const std::string& countryCode);
    bool coverScreen();
    void showChosenFlag();

    void buttonPushCallback(engine::Object* sender);
    void buttonPushCallback2(engine::Object* sender) { finish(mCountryCode); }
    void buttonChooseFlag(engine::Object* sender);
    void finish(std::string answer);

    Handler* mHandler = nullptr;
    std::string mCountryCode;
    int mMaxLength = 0;
    bool mAnswered = false;
};
