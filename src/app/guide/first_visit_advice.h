// Base class for screens that show their help on the first visit. Nothing is loaded until the player has
// closed the help.
//
//     ItemBoxScene() : FirstVisitAdvice(ZQAdvicePopupLayer::kItemBox, &Advice::item) {}
//     void initScene() override { ...; showAdviceThenLoad(); }
#pragma once

#include "app/dialogs/advice_popup.h"
#include "app/scene/zq_base_scene.h"
#include "app/widgets/screen.h"
#include "client/storage/zq_database_manager.h"

template <class Scene>
class FirstVisitAdvice : public ZQAdviceDelegate<Scene> {
protected:
    using Advice = ZQDatabaseManager::Advice;
    FirstVisitAdvice(ZQAdvicePopupLayer::Kind kind, bool Advice::*isDue) : kind_(kind), isDue_(isDue) {}

    void showAdviceThenLoad() {
        if (shouldShowAdvicePopup())
            screen::after(screenLayer(), 0, [this] { showAdvicePopup(); });
        else
            callAPIProcess();
    }
    virtual void callAPIProcess() = 0;

private:
    bool shouldShowAdvicePopup() override {
        ZQDatabaseManager::getInstance()->loadAdviceHistory();
        return ZQDatabaseManager::getInstance()->advice.*isDue_;
    }

    void showAdvicePopup() override {
        ZQAdvicePopupLayer::skScene = kind_;
        ZQAdvicePopupLayer::showCommonPopup(screenLayer(), [this] { callAPIProcess(); });
        ZQDatabaseManager::getInstance()->advice.*isDue_ = false;
        ZQDatabaseManager::getInstance()->saveAdviceHistory();
    }

    engine::Layer* screenLayer() { return static_cast<Scene*>(this); }

    const ZQAdvicePopupLayer::Kind kind_;
    bool Advice::*const isDue_;
};
