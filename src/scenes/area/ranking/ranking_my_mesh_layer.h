// The upper half of the guild's screen: its name, who may name it, what it has conquered, and its map.
#pragma once

#include "engine/scene/layer.h"
#include "engine/ui/menu_items.h"
#include "scenes/area/ranking/ranking_records.h"

class RankingMyMeshLayer : public engine::Layer {
public:
    static RankingMyMeshLayer* create(const RankingMyMeshData& data);
    // The button is there when one line can't name all conquests.
    void setDetailButtonCallback(engine::MenuItem::Handler pushed) { onDetail_ = pushed; }

private:
    enum Tag { kAreaName, kNamingRights, kOwnership };  // each is also its z

    void addAreaName(const RankingMyMeshData& data);
    void addNamingRights(const RankingMyMeshData& data);
    void addOwnership(const std::vector<std::string>& conquered);
    void pushDetailButton(engine::Object* sender);

    engine::MenuItem::Handler onDetail_;
};

class RankingAreaMeshLayer : public engine::Layer {
public:
    // Their tiles are attached. Null unless they are five rows of five.
    static RankingAreaMeshLayer* create(const std::vector<std::uint64_t>& meshIds);
};
