// What the two ranking screens share: their frame, and their way of working. Work is a queue of steps under
// the waiting layer; a step ends by calling `popPreWorks`, at once or when its reply has come. Whatever
// fails is told in a dialog that leads home.
#pragma once

#include <deque>

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/requests/http_jsonloader_delegate.h"
#include "app/requests/message_dialogs.h"
#include "app/scene/zq_base_scene.h"
#include "app/widgets/touch_layers.h"
#include "client/data/dashboard_info_manager.h"

template <class T>
class RankingScene : public ZQBaseScene<T>, public HttpJsonloaderDelegate<T> {
protected:
    // False when it has failed.
    using PreWork = bool (T::*)();
    static constexpr int kWaitingZ = 8, kTouchEffectZ = 9;
    static constexpr int kTextNoAreaDetails = 54;

    // Below 1 for a player without a home.
    static int homeMeshId() { return DashboardInfoManager::getInstance()->dashboard.base_mesh_id; }

    struct Frame {
        BottomNavibarLayer* bar;
        HeaderView* header;
    };
    // Bar, footer and header, from this z and tag upwards.
    Frame addFrame(int barZ) {
        auto* const header = GlobalHeader<T>::create(this);
        this->addChild(header, barZ + 2, barZ + 2);
        this->addChild(GlobalFooter<T>::create(this, FooterView::kMenu, true), barZ + 1, barZ + 1);
        auto* const bar = BottomNavibarLayer::create();
        this->addChild(bar, barZ, barZ);
        bar->showBackGround();
        this->addChild(TouchEffectLayer::create(), kTouchEffectZ);
        return {bar, header->getView()};
    }

    bool isRunningSteps() const { return this->getLoadingLayer() != nullptr; }
    // The last step closes the waiting layer.
    void runSteps(std::initializer_list<PreWork> steps) {
        preWorks_.insert(preWorks_.end(), steps);
        this->showLoadingLayer(kWaitingZ);
        popPreWorks();
    }
    void popPreWorks() {
        if (preWorks_.empty()) return;
        const PreWork step = preWorks_.front();
        preWorks_.pop_front();
        if ((static_cast<T*>(this)->*step)()) return;
        preWorks_.clear();
        popupError(kTextNoAreaDetails);
    }

    void popupError(int text) {
        showMessageDialog(this, localizedText(text), [this] { gotoMyPage(); });
    }
    void gotoMyPage() { this->leave(this, tamselBase::Transition::Replace, doorOf<MyPageScene>); }

private:
    std::deque<PreWork> preWorks_;
};
