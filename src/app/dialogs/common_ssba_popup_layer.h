// The popup for good news: an animation unfolds a sheet with a picture, a message and an OK button, over a
// screen that is locked until it has played to its end. It stays in its parent; its owner removes it.
#pragma once

#include <string>

#include "app/widgets/interaction_control.h"
#include "app/widgets/zqss_player.h"

class CommonSsbaPopupLayerCloseListener {
public:
    virtual ~CommonSsbaPopupLayerCloseListener() = default;
    virtual void onCloseLayerEvent() = 0;
};

class CommonSsbaPopupLayer : public engine::Layer, public ZQSSPlayerDelegate {
public:
    // Without a picture, the animation shows its own.
    static CommonSsbaPopupLayer* create(const std::string& message, const std::string& replacementImage = "");
    void setMessage(const std::string& message) { message_ = message; }
    void setChangeTextureFileName(const std::string& picture) { replacementImage_ = picture; }
    CommonSsbaPopupLayerCloseListener* closeListener = nullptr;  // not owned

    // Does nothing without a parent or without the animation.
    void showPopup(engine::Node* parent, int zOrder, int tag);
    // Lets the animation go on with its closing part; once.
    void close(engine::Object* sender);

    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;
    void cleanUp() override;

protected:
    std::string animation_ = "ui_anime_cmn_popwin.ssba";

private:
    enum Tag { kDimming, kPlayer, kMessage, kMenu };
    void visibleSystemFontParts();
    void fadeOutSystemFontParts();

    InteractionLock lock_;
    std::string message_, replacementImage_;
    int jumpFrame_ = 0;  // where the closing part begins; the animation tells
    bool closing_ = false;
};
