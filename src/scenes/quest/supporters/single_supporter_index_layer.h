// The list of the offered supporters, with a row that asks for others at its end. Only while nobody is
// offered does it have a row to go without aid. A tapped supporter is the quest's at once; a popup asks to
// confirm.
#pragma once

#include <vector>

#include "client/quests/supporter_info.h"
#include "engine/scene/action.h"
#include "framework/media/ui/list_view.h"

class FadeLayer;
class SingleSupporterSelectScene;
class ZQQuestTutorialLayer;

class SingleSupporterIndexLayer : public engine::Layer, public tamselApp::ui::QXListViewEventListener {
public:
    // Of the list's items.
    enum Tag { kFirstSupporterTag = 1000, kNoSupporterTag = 1234, kReloadTag = 1235 };

    // The scene is to be its parent.
    static SingleSupporterIndexLayer* create(SingleSupporterSelectScene* scene);

private:
    using ListView = tamselApp::ui::QXListView;
    using ListEvent = tamselApp::ui::QXListViewEventArgs;

    void mShowSupporterIndex();
    static engine::Node* mCreateRow(const SupporterInfo& supporter);
    void addItem(engine::Node* row, int tag, engine::FiniteAction* arrived = nullptr);
    void endScrollViewAnimation();

    void itemTouchBegan(ListView*, ListEvent* event) override;
    void itemTouchSelected(ListView*, ListEvent* event) override;
    void createSupporterConfirmLayer(const SupporterInfo& supporter);

    FadeLayer* addBlack(unsigned char opacity);
    void mFadeInEasily();
    void mFadeOutEasily();

    SingleSupporterSelectScene* scene_ = nullptr;
    std::vector<SupporterInfo> supporters_;  // as the rows show them
    ListView* list_ = nullptr;               // a child
    ZQQuestTutorialLayer* guide_ = nullptr;  // the scene's child; null outside of the quest tutorial
};
