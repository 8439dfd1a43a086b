// The top of the screen with a mesh's rankings: the mesh and its holder, the time until the reset, and the
// two tabs.
#pragma once

#include "app/widgets/buttons.h"
#include "engine/scene/layer.h"
#include "scenes/area/ranking/ranking_records.h"

class RankingCurrentMeshLayer : public engine::Layer {
public:
    using Handler = engine::MenuItem::Handler;

    static RankingCurrentMeshLayer* create(const RankingCurrentMeshData& data);
    // Set the handlers for switching to a tab. The tab that is already open can't be tapped.
    void setIntermeshButtonCallback(Handler chosen) { onIntermesh_ = chosen; }
    void setPersonalButtonCallback(Handler chosen) { onPersonal_ = chosen; }

private:
    enum kTag { kHeader, kTimer, kTabFrame, kTabs, kIntermeshTab, kPersonalTab };

    void setup(const RankingCurrentMeshData& data);
    static engine::Node* createParts_Header(const RankingCurrentMeshData& data);
    static engine::Node* createParts_Timer(const RankingCurrentMeshData& data);
    static engine::Node* createParts_TabFrame();
    engine::Node* createParts_Tab();
    ZQToggleButton* getTab(kTag tab) const;
    void highlightTab(kTag chosen);

    void pushIntermeshButton(engine::Object* sender);
    void pushPersonalButton(engine::Object* sender);

    Handler onIntermesh_, onPersonal_;
};
