// Three pages of advice before the first real battle. Only the button of the last page closes them.
//
//     screen::add(this, ZQTutorialBattleAdviceLayer::create())->showPopup([this] { ... });
#pragma once

#include "app/dialogs/advice_popup.h"
#include "engine/ui/menu.h"

class ZQTutorialBattleAdviceLayer : public ZQAdvicePopupLayer {
public:
    static ZQTutorialBattleAdviceLayer* create();
    // `closed` comes when the pages have gone from sight; the layer stays where it is.
    void showPopup(std::function<void()> closed = {});

    void pageIndexChanged(tamselApp::ui::QXPager* pager, unsigned oldIndex, unsigned newIndex) override;

protected:
    void setContentFiles(std::vector<std::string>& files) override;

private:
    void buttonSetting();
    void nextButtonCallback(engine::Object* sender);
    void finishButtonCallback(engine::Object* sender);
    void closeAnimationCallback();
    unsigned lastPage() const { return static_cast<unsigned>(getPageCount() - 1); }

    Pager* pager_ = nullptr;                                            // a child
    engine::MenuItem *nextButton_ = nullptr, *battleButton_ = nullptr;  // of its menu
    std::function<void()> onClose_;
};
