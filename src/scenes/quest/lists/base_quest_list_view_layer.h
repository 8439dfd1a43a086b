// What the stage list and the quest list share: one scrolling column of rows that are pressed like buttons,
// and that slide in.
#pragma once

#include "app/guide/zq_quest_tutorial_layer.h"
#include "app/views/scroll_bar.h"
#include "app/views/standard_lists.h"
#include "app/widgets/exclusive_taps.h"

class BaseQuestListViewLayer : public BaseListViewLayer,
                               public QVListViewEventListener,
                               public ZQScrollEventDelegate {
public:
    bool init() override;
    // When the rows have slid in, the guide points at one of them. Null is no guide.
    void setTutorialLayer(ZQQuestTutorialLayer* guide) { guide_ = guide; }
    // While it isn't, another list would come in the way of a finger, or under a question.
    bool mayBeReplaced() const;

    // To be called after another scene's list: of all bars only the newest shows.
    void resetScrollViewBar();

    void itemTouchSelected(const QVListView* list, QVListViewEventArgs* args) override;

protected:
    // Below those before it. Null for null.
    ZQButton* addRow(engine::Sprite* picture, std::uint64_t id);
    // After the last row.
    void showScrollView();
    // False when there is no row of that id. Later ones in the order take longer.
    bool slideIn(std::uint64_t id, int order);
    virtual void onRowChosen(int id) = 0;

    ZQButton* tutorialButton_ = nullptr;  // one of the rows

private:
    void pushedButton(engine::Object* sender);
    void endScrollViewAnimation();
    engine::Rect getTutorialButtonRect() const;

    MenuItemExclusiveController taps_;
    engine::Ref<ZQQuestTutorialLayer> guide_;
};
