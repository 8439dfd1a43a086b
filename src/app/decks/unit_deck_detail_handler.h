// Listens to a list or pager of unit icons: a long touch on one opens that unit's detail, whose requests go
// on to the screen.
#pragma once

#include "app/decks/unit_deck_touch_handler.h"
#include "app/units/unit_detail_layer.h"

class UnitDeckDetailHandler : public UnitDeckTouchHandler, public UnitDetailLayer::Handler {
public:
    // Where the popup opens, and who sends what it asks for. Skills and the favourite can be changed only
    // when all four requests are given, and only of the player's own units.
    struct Host {
        engine::Layer* hostLayer = nullptr;
        int detailZOrder = 0;
        engine::Callback<void(const UnitDetailLayer*)> skillEquipCloseCallback{};
        engine::Callback<void(const SkillListItem*)> skillSealedCallback{};
        engine::Callback<void(engine::Node* icon)> favoriteCallback{};
        engine::Callback<void(SkillListItem*)> skillRemoveCallback{};
    };

    ~UnitDeckDetailHandler() override;
    void setup(tamselApp::ui::QXListView* list, const std::vector<engine::Node*>& icons, const Host& host);

    // Nothing for what is no UnitIcon, and while a popup is open.
    void openDetail(engine::Node* icon);

    void requestUnitDetailClose() override { detailLayer = nullptr; }
    void requestSkillEquipCloseFromDetail() override { host_.skillEquipCloseCallback(detailLayer.get()); }
    void requestSkillSealed(const SkillListItem* row) override { host_.skillSealedCallback(row); }
    void requestSkillRemove(SkillListItem* row) override { host_.skillRemoveCallback(row); }

private:
    bool isOptionEnabled() const;

    Host host_;
    engine::Ref<UnitDetailLayer> detailLayer;  // while it is open
};
