// The profile's editor, over a darkened screen: a field for a short text without emoji, or the flags to
// choose a country from. It answers once and then takes no more touches; its handler removes it.
#pragma once

#include <string>
#include <string_view>

#include "engine/ui/edit_box.h"

class PopupEditor : public engine::ColorLayer, public engine::EditBoxDelegate {
public:
    class Handler {
    public:
        virtual ~Handler() = default;
        // The text, or the country's code. The back key answers an empty text, or the code chosen so far.
        virtual void editFinished(PopupEditor* editor, const std::string& text) = 0;
    };

    // The handler is not owned and may be null. `maxLength` is in characters; a Thai mark is one.
    static PopupEditor* create(Handler* handler, int maxLength, const std::string& text);
    static PopupEditor* create2(Handler* handler, const std::string& countryCode);

    // What is left of a typed text.
    static std::string filter(std::string_view text, int maxLength);
    // Whether the first character, of so many bytes, is to be dropped; `length` gets the bytes looked at.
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
