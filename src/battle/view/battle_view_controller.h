// Adds and removes the nodes of the battle screen, on behalf of the battle's states. The `add` functions
// return false and change nothing if the parent is missing or, for most nodes, if the node already exists.
// Use on the GL thread only.
#pragma once

#include "battle/view/battle_screen.h"

class BattleContinueLayer;
class BattleFooter;
class BattleMenuLayer;
class BattleResultData;
class BattleWeeahController;
class CharacterInfoLayer;
class LoseTipsLayer;
class SkillInfoLayer;

class BattleViewController {
public:
    bool initialize(BattleScreen* scene);
    engine::Node* getRootNode() const { return scene_->getRootNode(); }
    engine::Point getCenterPosition() const { return scene_->mCenterPosition; }

    // ---- The field
    bool addMainLayer(BattleMainLayer* layer);
    void removeMainLayer();
    bool addFoundationView(engine::Sprite* sky);
    void removeFoundationView();
    bool addBackgroundView(engine::Sprite* floor);
    void removeBackgroundView();
    bool addDialBase(engine::Sprite* dial);
    void removeDialBase();
    bool addDialBow(engine::Sprite* arrow);
    void removeDialBow();
    engine::Sprite* getDialBase() const { return scene_->mDialBase; }
    engine::Sprite* getDialBow() const { return scene_->mDialBow; }
    bool addEffectToMainLayer(engine::Node* effect, int z);
    engine::Node* getOneMoreEffect() const;

    void resetMainLayerPosition();
    void setZoomParam(engine::Point position, float scale);
    void resetZoomParam();
    void updateZoom(float seconds) { scene_->mUpdateZoom(seconds); }

    // ---- Header and footer
    bool addHeaderLayer(engine::ColorLayer* layer);
    void removeHeaderLayer();
    bool addHeaderMidZLayer(engine::ColorLayer* layer);
    void removeHeaderMidZLayer();
    bool addFooter(BattleFooter* footer);
    void removeFooter();
    BattleFooter* getFooter() const { return footer_; }

    // If `finalize` is true, the HP change becomes final, and the part of the bar that marks the change
    // shrinks away. `boss` may be null.
    bool updatePlayerHpGauge(bool finalize, const BattleResultData* result);
    bool updateBossHpGauge(bool finalize, const BattleUnitData* boss);
    bool updateHpGauge(bool finalize, const BattleResultData* result, const BattleUnitData* boss);
    bool updateExpGold(const BattleResultData* result);
    bool updateDropCount(const BattleResultData* result);

    // ---- Menus
    bool addBattleMenuLayer(BattleMenuLayer* layer);
    void removeBattleMenuLayer();
    bool addSkillInfoLayer(SkillInfoLayer* layer);
    void removeSkillInfoLayer();
    bool addCharacterInfoLayer(CharacterInfoLayer* layer);
    void removeCharacterInfoLayer();
    bool addContinueLayer(BattleContinueLayer* layer);
    void removeContinueLayer();
    bool addLoseTipsLayer(LoseTipsLayer* layer);
    void removeLoseTipsLayer();
    // Adds the give-up banner just outside the screen. The caller has to slide it in.
    engine::Node* addGiveUpLayer();
    void removeGiveUplayer();

    // ---- In a room
    bool addWeeahController(BattleWeeahController* yells);
    void removeWeeahController();
    BattleWeeahController* getWeeahController() const { return yells_; }

private:
    BattleScreen* scene_ = nullptr;

    // Nodes that are owned by their parents. Each pointer is null while there is no such node.
    BattleFooter* footer_ = nullptr;
    engine::Node *foundation_ = nullptr, *background_ = nullptr, *header_ = nullptr;
    BattleWeeahController* yells_ = nullptr;
    engine::Node *menu_ = nullptr, *skillInfo_ = nullptr, *characterInfo_ = nullptr;
    engine::Node *continue_ = nullptr, *loseTips_ = nullptr;
};
