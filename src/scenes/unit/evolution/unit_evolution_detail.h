// The panel of one unit's evolution: what it is, the shadow of what it would become, and the items that this
// takes. It asks before it evolves, and only then tells what is still missing.
#pragma once

#include "client/data/unit_records.h"
#include "engine/scene/layer.h"

class QuibDialog;
class UnitEvolutionScene;

class UnitEvolutionDetail : public engine::Layer {
public:
    // The scene is its parent. Null without the pictures of both cards.
    static UnitEvolutionDetail* create(const UserCardInfo& unit, UnitEvolutionScene* scene);
    bool init() override;

private:
    void addItems(const MasterCardInfo& before);
    void addLevel();
    void addStatus(const MasterCardInfo& after);

    void execCheck(engine::Object*);
    void evolutionExec(QuibDialog* dialog);

    UserCardInfo unit_;
    UnitEvolutionScene* scene_ = nullptr;
    bool levelReady = true, itemsReady = true;
};
