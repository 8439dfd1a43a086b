// The player's decks as pages to swipe through, each with its units, the supporter and their hit points in
// all; below them the page dots and the start button. The deck that shows is the current one.
#pragma once

#include <vector>

#include "app/decks/unit_deck_detail_handler.h"
#include "client/data/unit_records.h"
#include "engine/ui/menu_items.h"
#include "framework/media/ui/pager.h"

class UnitDeckPageIndexLayer;

class QuestDeckSelectOverView : public engine::Layer, public tamselApp::ui::QXPagerEventListener {
public:
    // The index of the current deck. It outlives the screen: the quest's start reads it.
    static void sSetCurrentTeam(int index) { sCurrentTeam = index; }
    static int sGetCurrentTeam() { return sCurrentTeam; }

    static QuestDeckSelectOverView* create(engine::MenuItem::Handler start, UnitDeckDetailHandler::Host host);
    // Once. A supporter without a card is none. A current team outside of the decks becomes the first.
    void show(const std::vector<UserDeckInfo>& decks, const UserCardInfo& supporter = {});
    engine::Node* getStartButton() const { return startButton_; }

private:
    using Icons = std::vector<engine::Node*>;

    void mShowGotoQuestButton();
    void mCreatePageIndicator();
    void buildDecksPager(const std::vector<UserDeckInfo>& decks);
    // These two append to the icons.
    engine::Layer* mCreateDeckOverview(const UserDeckInfo& deck, int number, Icons& icons) const;
    void mCreateTeamLayer(const UserDeckInfo& deck, engine::Node* base, Icons& icons) const;
    void pageIndexChanged(tamselApp::ui::QXPager*, unsigned oldIndex, unsigned newIndex) override;

    static inline int sCurrentTeam = 0;

    engine::MenuItem::Handler start_;
    UserCardInfo supporter_;
    UnitDeckDetailHandler::Host detailHost_;
    UnitDeckDetailHandler detailHandler_;
    // Its descendants.
    engine::Node* startButton_ = nullptr;
    UnitDeckPageIndexLayer* dots_ = nullptr;
};
