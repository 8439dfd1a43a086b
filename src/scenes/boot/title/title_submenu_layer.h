// The title's support page: a column of buttons, whose numbers go to the title as a popup's answers do.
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
