// The support menu of the title, a column of buttons. Each button calls the listener's `popupButtonPressed`
// with its `Entry`.
#pragma once

#include "app/views/standard_lists.h"

class CommonPopupContentLayerDelegate;

class TitleSubmenuLayer : public BaseListViewLayer, tamselApp::ui::QXListViewEventListener {
public:
    enum Entry { kResetResources = 1, kContact, kLanguage, kClose, kTransfer };

    // The listener is not owned.
    static TitleSubmenuLayer* create(CommonPopupContentLayerDelegate* listener);
    bool init() override;

private:
    void showBG();
    void showMenuLine();
    void itemTouchSelected(tamselApp::ui::QXListView*, tamselApp::ui::QXListViewEventArgs* args) override;
    void pushedButton(Object* sender);

    CommonPopupContentLayerDelegate* listener_ = nullptr;
};
