// What the giving end of a data transfer shows: first the cautions and the button that asks for a password,
// then the user code and that password, to be copied or mailed.
#pragma once

#include <functional>
#include <string>

#include "engine/scene/layer.h"

class AccountCreateLayer : public engine::Layer {
public:
    // `onIssue` is called when the player has confirmed that he wants a password.
    static AccountCreateLayer* create(std::function<void()> onIssue);

    // They live no longer than the layer, and are stored nowhere.
    void setResult(const std::string& userId, const std::string& password);

private:
    void showContents();
    void mShowText(engine::Node* panel);
    void mMenuCallback(Object*);

    void showCredential(int caption, const std::string& text, float y, int tag);
    void mShowResultButtons();
    void copyClipBoard(Object*);
    void nativeCallMail(Object*);

    std::function<void()> onIssue_;
    std::string userId_, password_;
};
