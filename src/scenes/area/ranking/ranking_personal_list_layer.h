// The players of a mesh by rank, under a line with the viewer's own standing. A tap on a row shows with whom
// its score was won; a pull beyond the last row asks the scene for more.
#pragma once

#include "app/widgets/buttons.h"
#include "framework/media/ui/line_list_views.h"
#include "scenes/area/ranking/ranking_records.h"

class RankingPersonalListLayer : public engine::Layer,
                                 public tamselApp::ui::QXListViewEventListener,
                                 public tamselApp::ui::QXScrollEventListener {
public:
    // Of the list's offset, which is 0 at its end.
    static constexpr float PullThreshold = -120;

    static RankingPersonalListLayer* create(const RankingPersonalListData& data);
    // Called at each move of a finger that is beyond the threshold.
    void setListPullCallback(engine::MenuItem::Handler pulled) { onPull_ = pulled; }
    // Appends those who have no row yet; false when there are none.
    bool updateList(const RankingPersonalListData& data);
    // A hidden list would still follow the finger.
    void setVisible(bool visible) override;

private:
    using ListView = tamselApp::ui::QXListView;
    using ListEvent = tamselApp::ui::QXListViewEventArgs;

    void setup(const RankingPersonalListData& data);
    static engine::Node* createParts_Header(const RankingPersonalData& viewer);
    ListView* createParts_ListView();
    engine::Node* createParts_ListItem(const RankingPersonalData& player);
    static engine::Node* createParts_MembersFrame(const RankingPersonalData& player);

    void itemTouchSelected(ListView* list, ListEvent* event) override;
    // Of the whole list: a finger that has caught it on its way moves no row.
    void scrollViewTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void pushButton(engine::Object* sender);

    ListView* list_ = nullptr;  // a child
    engine::MenuItem::Handler onPull_;
};
