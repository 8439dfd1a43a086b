// Where the agent of the second HTTP stack shows its popups: a veil that a screen lays over itself. It has no
// look for them, so it only keeps the way to close each; a layer that shows them overrides the virtual
// functions. No screen of the game lays one.
#pragma once

#include <functional>
#include <string>

#include "engine/scene/layer.h"

// One bit each; a popup offers a sum of them.
enum POPUP_BUTTON_TYPE : int { kPopupButtonOk = 1, kPopupButtonRetry = 2, kPopupButtonCancel = 4 };

class ZJCommunicationLayer : public engine::ColorLayer {
public:
    using Closing = std::function<void(POPUP_BUTTON_TYPE button)>;
    static constexpr float DEFAULT_DELAY = 0.5f;  // seconds until a transaction shows

    // Adds one to the parent and gives it to the agent; takes it away from both.
    static void overwrapLayer(engine::Node* parent, int tag, int z);
    static void unoverwrapLayer(engine::Node* parent, int tag);
    static ZJCommunicationLayer* getInstance(engine::Node* parent, int tag);

    ~ZJCommunicationLayer() override;
    bool init() override;
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }

    bool showCommunicatingPopup(float delay);
    void closeCommunicatingPopup(bool animated);
    bool isCommunicating() const { return communicating_; }

    virtual void showCommunicationErrorPopup(int buttons, Closing closing);
    virtual void showResponseErrorPopup(int buttons, int statusCode, const std::string& code,
                                        const std::string& message, Closing closing);
    virtual void showResultPopup(int buttons, const std::string& firstText, const std::string& secondText,
                                 Closing closing);
    virtual void goInitializeScene() {}

protected:
    // The indicator of a transaction: made with the layer, shown when its delay is over.
    virtual void addCommunicatingPopup() {}
    virtual void exposeCommunicatingPopup(float) {}

    Closing closeCommunicationError_, closeResponseError_, closeResult_;

private:
    bool communicating_ = false;
};
