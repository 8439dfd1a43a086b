// Listens to a list or pager whose pages hold unit icons, and tells which icon was tapped or held. Its owner
// registers it with the list or pager, and sets it up anew whenever the icons are rebuilt.
#pragma once

#include <vector>

#include "framework/media/ui/pager.h"

class UnitDeckTouchHandler : public tamselApp::ui::QXPagerEventListener {
public:
    using IconCallback = engine::Callback<void(engine::Node*)>;

    void setup(tamselApp::ui::QXListView* list, const std::vector<engine::Node*>& icons);
    // One touch leads to one of them at most.
    void setTouchCallback(IconCallback callback) { onTap_ = callback; }
    void setLongTouchCallback(IconCallback callback) { onLongTouch_ = callback; }

    // An icon lies around its position. The point is one of the world.
    static bool covers(const engine::Node* icon, const engine::Point& point);

    void itemTouchBegan(tamselApp::ui::QXListView*, tamselApp::ui::QXListViewEventArgs* args) override;
    void itemTouchSelected(tamselApp::ui::QXListView*, tamselApp::ui::QXListViewEventArgs* args) override;
    void itemLongTouched(tamselApp::ui::QXListView* list, tamselApp::ui::QXListViewEventArgs*) override;

private:
    // Whether an icon was there.
    bool runCallback(const engine::Point& location, const IconCallback& callback);

    std::vector<engine::Ref<engine::Node>> unitIcons;
    IconCallback onTap_, onLongTouch_;
    engine::Point touchBeganLocation;
    bool isCallbackRun = false;
};
