// The list of missions in one tab, and the badges for its rows.
#pragma once

#include <vector>

#include "app/views/standard_lists.h"
#include "engine/nodes/sprite.h"
#include "scenes/home/missions/mission_data.h"

class MissionListLayer : public BaseListViewLayer {
public:
    static MissionListLayer* create(const std::vector<MissionData>& missions);
    tamselApp::ui::QXListView* getList() const { return qxList_.get(); }
    void setListListener(tamselApp::ui::QXListViewEventListener* listener) {
        qxList_->registerEventListener(listener);
    }

    // Scrolls to a mission. Unlike showItem, this also shows the gap above it, so that the mission
    // doesn't touch the tabs.
    void scrollTo(unsigned index);

    static void addNewIcon(engine::Node* line);
    // Stamps the row of a completed mission with the "Clear" badge.
    static void addClearIcon(engine::Node* line);

private:
    void showList(const std::vector<MissionData>& missions);
    static engine::Node* createMenuLine(const MissionData& mission);
    static void setGray(engine::Sprite* line);
};
