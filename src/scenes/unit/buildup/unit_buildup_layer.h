// The panel of the build-up: the main unit with what it would gain, the row of materials, the cost, and the
// buttons to change the unit and to fuse. It decides nothing itself; every touch goes to its scene.
#pragma once

#include <vector>

#include "app/decks/unit_deck_detail_handler.h"
#include "app/widgets/touch_layers.h"
#include "client/data/unit_records.h"

class UnitBuildupScene;

class UnitBuildupLayer : public engine::Layer, public TouchCollisionEventListener {
public:
    // In the order of their picks; a stack of item cards once for each copy.
    using Materials = std::vector<UserCardInfo>;

    // ---- The estimate, by the rules with which the server will reckon.
    static int calcGainedExp(const UserCardInfo& main, const Materials& materials);
    static int calcAfterLevel(const UserCardInfo& main, const Materials& materials, int* gainedExp = nullptr);
    static int calcAfterLuck(const UserCardInfo& main, const Materials& materials);
    static int calcNeedCoin(const UserCardInfo& main, const Materials& materials);

    // The scene is its parent.
    static UnitBuildupLayer* create(const UserCardInfo& main, const Materials& materials,
                                    UnitBuildupScene* scene);
    bool init() override;

    // Of the same main unit, which may have grown.
    void refresh(const UserCardInfo& main, const Materials& materials);
    void setButtonsEnabled(bool enabled);

    void TouchCollisionEventSelected(int) override { relay(kChangeRelayTag); }
    void TouchCollisionEventLongSelected(int) override { relay(kDetailRelayTag); }

private:
    // Menu items that never show: through them, touches on unit and materials share the buttons' lock.
    enum RelayTag { kMaterialsRelayTag = 26, kChangeRelayTag, kDetailRelayTag };

    // ---- What it shows
    void addSubUnitList();
    void refreshMainUnitParameters();
    void addMainUnitParameters(engine::Node* sheet) const;

    // ---- What each touch does
    void relay(RelayTag tag);
    void itemTouchEnded(engine::Node*) { relay(kMaterialsRelayTag); }
    void returnMainUnitSelect(engine::Object*);
    void execBuildup(engine::Object*);
    void callSubUnitsSelectTable(engine::Object*);
    void showMainUnitDeail(engine::Object*);

    UnitBuildupScene* scene_ = nullptr;
    UserCardInfo main_;
    Materials materials_;
    UnitDeckDetailHandler materialTouches_;
    engine::Node* frame_ = nullptr;  // both are children
    tamselApp::ui::QXListView* list_ = nullptr;
};
