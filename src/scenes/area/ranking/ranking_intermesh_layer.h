// The ranking of the guilds that compete for a mesh. The top three are shown as gauges on a stage, and a
// window below lists all guilds. The views copy the data.
#pragma once

#include "scenes/area/ranking/ranking_records.h"
#include "scenes/area/ranking/ranking_window.h"

// A tube-shaped gauge for the points of a guild. Its three sections show the points carried over from the
// previous ranking, the points won in this ranking, and the gap to the leader. The node's origin is the
// centre of the tube's lower edge.
class RankingIntermeshGauge : public engine::Node {
public:
    static RankingIntermeshGauge* create(const RankingMeshData& mesh, int maximum);

private:
    void setup(const RankingMeshData& mesh, int maximum);
    static engine::Node* createParts_TotalGauge(const RankingMeshData& mesh, int maximum);
    void createParts_Score(int points);
    void createParts_Names(const RankingMeshData& mesh);
};

class RankingIntermeshLayer : public engine::Layer {
public:
    static RankingIntermeshLayer* create(const RankingCurrentMeshData& data);

private:
    void setup(const std::vector<RankingMeshData>& meshes);
    static engine::Node* createParts_Gauges(const std::vector<RankingMeshData>& meshes);
};

class RankingIntermeshListLayer : public RankingWindow {
public:
    static constexpr engine::Size ClosedSize{300, 54}, OpenedSize{300, 300};

    static RankingIntermeshListLayer* create(const RankingIntermeshListData& data);
    RankingIntermeshListLayer() : RankingWindow(ClosedSize, OpenedSize) {}
    // Sets the stage that is shown and hidden together with the window. The stage is also hidden while the
    // list is open, because the list wouldn't cover it completely.
    void setIntermeshLayer(RankingIntermeshLayer* stage) { stage_ = stage; }
    void setVisible(bool visible) override;

private:
    enum Tag { kFrame, kTitle, kButtons, kMyMesh, kBody, kList };

    bool setup(const RankingIntermeshListData& data);
    void togglePartsVisible() override;
    void updateIntermeshLayer();

    RankingIntermeshLayer* stage_ = nullptr;
};
