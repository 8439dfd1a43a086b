// The guilds that compete for a mesh: the first three as tubes on a stage, and all of them in a window below.
// Both show what they were made from.
#pragma once

#include "scenes/area/ranking/ranking_records.h"
#include "scenes/area/ranking/ranking_window.h"

// A tube, filled with what a guild has carried over, what it has won since, and what it lacks to lead. Its
// origin is the middle of its foot.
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
    // It shows with the window, but not behind the open list, from which it would stick out.
    void setIntermeshLayer(RankingIntermeshLayer* stage) { stage_ = stage; }
    void setVisible(bool visible) override;

private:
    enum Tag { kFrame, kTitle, kButtons, kMyMesh, kBody, kList };

    bool setup(const RankingIntermeshListData& data);
    void togglePartsVisible() override;
    void updateIntermeshLayer();

    RankingIntermeshLayer* stage_ = nullptr;
};
