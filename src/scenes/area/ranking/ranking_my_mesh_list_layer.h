// The members of the player's guild. Closed, the window shows the first of them and the player's own
// standing, beside a board with the time until the reset; open, it lists them all.
#pragma once

#include "app/widgets/zqss_player.h"
#include "scenes/area/ranking/ranking_records.h"
#include "scenes/area/ranking/ranking_window.h"

class RankingMyMeshListLayerEventListener {
public:
    virtual ~RankingMyMeshListLayerEventListener() = default;
    // Among the record's rankers.
    virtual void onRankingRowButton(int index) = 0;
};

class RankingMyMeshListLayer : public RankingWindow,
                               public tamselApp::ui::QXListViewEventListener,
                               public ZQSSPlayerDelegate {
public:
    static constexpr engine::Size ClosedSize{300, 115}, OpenedSize{300, 265};

    // The listener is not owned.
    static RankingMyMeshListLayer* create(const RankingMyMeshListData& data,
                                          RankingMyMeshListLayerEventListener* listener);
    RankingMyMeshListLayer() : RankingWindow(ClosedSize, OpenedSize) {}

private:
    enum Tag { kPointer, kFrame, kTitle, kBoard, kTimer, kButtons, kMyData, kBody, kList = 9 };

    bool setup(const RankingMyMeshListData& data);
    engine::Node* addPart(Tag tag, const engine::Point& at);
    void addPointer();
    void addBoard(std::int64_t resetTime);
    void addMyData(const RankingMyMeshListData& data);
    void addRankers(const std::vector<RankingPersonalData>& rankers);
    ZQButton* createRow(const RankingPersonalData& member, int index);
    void togglePartsVisible() override;
    // The board's first cue says that it stands.
    void onUserData(SSPlayer* board, SSUserDataEventArgs* cue) override;

    void itemTouchSelected(tamselApp::ui::QXListView* list,
                           tamselApp::ui::QXListViewEventArgs* event) override;
    void pushRankingRowButton(engine::Object* sender);

    RankingMyMeshListLayerEventListener* listener_ = nullptr;
};
