// The window at the foot of a ranking screen: a button lets it grow, and then its list shows and scrolls.
// The guilds of a mesh and the members of the player's own each have one.
#pragma once

#include "app/widgets/screen.h"
#include "framework/media/ui/line_list_views.h"

class RankingWindow : public engine::Layer {
public:
    // A hidden list would still follow the finger.
    void setVisible(bool visible) override;

protected:
    RankingWindow(const engine::Size& closed, const engine::Size& opened)
        : closedSize_(closed), openedSize_(opened) {}

    // ---- Its parts, as children whose z is their tag
    // False without its picture.
    bool addFrame(int tag);
    void addTitle(const std::string& picture, const engine::Point& anchor, int tag);
    engine::Node* addButtons(int tag);
    engine::Node* addBody(int tag);
    // Empty and hidden, within the body.
    tamselApp::ui::QXVerticalListView* addList(engine::Node* body, float height, int tag);

    bool isOpen() const { return isOpen_; }
    // What shows only in one of the two states.
    virtual void togglePartsVisible() = 0;

private:
    void pushClosedButton(engine::Object* sender) { openWindow(); }
    void pushOpenedButton(engine::Object* sender) { closeWindow(); }
    void openWindow() { setOpen(true); }
    void closeWindow() { setOpen(false); }
    void setOpen(bool open);
    void repositionTitle();
    void scrollTouchEnabled(bool enabled);

    const engine::Size closedSize_, openedSize_;
    bool isOpen_ = false;
    engine::Node* frame_ = nullptr;
    engine::Node* title_ = nullptr;
    tamselApp::ui::QXVerticalListView* list_ = nullptr;  // null when there is nothing to list
};
