// The panel for evolving a unit. It shows the unit, the silhouette of its next form, and the required items.
// If the unit's level is too low or items are missing, the player is told so only after he has confirmed the
// evolution.
#pragma once

#include "client/data/unit_records.h"
#include "engine/scene/layer.h"

class QuibDialog;
class UnitEvolutionScene;

class UnitEvolutionDetail : public engine::Layer {
public:
    // The caller has to add the panel to `scene`. Returns null if the picture of either card is missing.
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
