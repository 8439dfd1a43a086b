// One page of the deck editor: the three units of a deck with their values and skills, and their hit points
// in all. It never changes; the editor builds new pages.
#pragma once

#include <optional>
#include <vector>

#include "client/data/unit_records.h"
#include "engine/scene/layer.h"
#include "engine/ui/menu_items.h"

class UnitDeckOverviewLayer : public engine::Layer {
public:
    using SkillHandler = engine::Callback<void(int position)>;

    // Decks are numbered from 1.
    static UnitDeckOverviewLayer* create(int deckNumber, SkillHandler openSkills);
    // Once. A position whose unit is not cached shows nothing.
    void showContents(const UserDeckInfo& deck);

    // Both append. The tag of an icon is its position; an empty position has an icon too.
    void getUnitIcons(std::vector<engine::Node*>& icons) const;
    void getSkillButtons(std::vector<engine::MenuItem*>& buttons) const;

    // A tap at that point of the world: gives the position whose icon is there. One on a unit's skills
    // presses its skill button.
    std::optional<int> touchButtonBegan(const engine::Point& location);

private:
    static constexpr int kBaseTag = 5, kFirstSkillButtonTag = 6;
    struct SkillButton {
        engine::Rect area;  // on the base
        engine::MenuItem* button;
    };

    void showBackGround(int deckNumber);
    void showDeck(const UserDeckInfo& deck);
    void addCardButton(engine::Node* icon, int position);
    void showSkills(const UserCardInfo& unit, int position, float x);
    void showDeckChangeButton();
    void pushSkillIcon(engine::Object* button);

    SkillHandler openSkills_;
    // Its descendants.
    engine::Node* base_ = nullptr;
    std::vector<engine::Node*> cardButtons;
    std::vector<SkillButton> skillButtons_;
};
