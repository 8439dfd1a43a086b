// A scrolling list of skills. As the skill box it has a filter by weapon, and seal buttons; as the chooser of
// the skill editor it covers the window, greys what the unit cannot equip, and owns the back key.
//
//     list->addItems(SkillCache::getInstance()->getCache(), false);
//     list->buildList();  // once it has a parent
#pragma once

#include <map>
#include <vector>

#include "app/units/skills/skill_list_item.h"
#include "app/widgets/interaction_control.h"
#include "client/base/zq_common_constants.h"
#include "framework/media/ui/virtual_list_view.h"

class SkillListLayer : public engine::Layer,
                       public tamselApp::ui::QXVirtualListViewEventListener,
                       public KeypadInteractionControl<SkillListLayer> {
public:
    using kWeapon = ZQCommonConstants::kWeapon;
    using UnitIconType = SkillListItem::UnitIconType;

    static SkillListLayer* create(int touchPriority, UnitIconType iconType);
    // The chooser for a unit of that card. `close` hears of its close button and of the back key.
    static SkillListLayer* createFromEquipLayer(engine::MenuItem::Handler close, std::uint64_t cardId,
                                                int touchPriority);
    SkillListItem::Callback onSelect, onSell, onUnitIcon;

    // ---- The skills; they show from the next build on.
    // Those that the card can equip come first.
    void addItems(const std::vector<SkillInfo>& skills, bool masteredOnly);
    void addItem(const SkillInfo& skill, bool masteredOnly);
    void removeItem(std::uint64_t activeSkillId);
    void removeAllItems() { skills_.clear(); }
    // An empty record while nothing shows.
    SkillInfo getSkillInfo(int index) const;

    // With the present filter, and with this one; no weapon is all of them.
    void buildList();
    void buildList(kWeapon weapon);

    // The chooser rolls up, gives the back key back and removes itself; it takes no choice meanwhile.
    void dismiss(float seconds);

    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void keyBackClicked() override { closeButtonTap(nullptr); }

private:
    using ListView = tamselApp::ui::QXVirtualListView;
    struct FilterButton {
        engine::Node* unlit;  // covers the lit picture
        kWeapon weapon;
    };

    void buildChooser();
    void buildFilterButtons();
    void clearItemCash();
    void scrollToTop();
    SkillListItem* createRow(const SkillInfo& skill);
    bool isInvalid(const SkillInfo& skill) const;

    void reuquestedShowItem(ListView*, unsigned index, engine::Node* holder) override;
    void itemTouchSelected(ListView*, tamselApp::ui::QXVirtualListViewEventArgs* args) override;
    void filterButtonTap(engine::Object* sender);
    void resetBuildingFlag(float) { rebuilding_ = false; }
    void sellButtonCallback(SkillListItem* row);
    void unitIconCallback(SkillListItem* row) { onUnitIcon(row); }
    void closeButtonTap(engine::Object* sender);

    std::vector<SkillInfo> skills_;
    std::vector<SkillInfo> shown_;                         // those that passed the filter at the last build
    std::map<unsigned, engine::Ref<SkillListItem>> rows_;  // made so far, by their place among the shown
    ListView* listView_ = nullptr;                         // a child; none while nothing shows
    std::vector<FilterButton> filterButtons_;
    kWeapon filter_ = kWeapon::None;

    engine::MenuItem::Handler close_;
    std::uint64_t cardId_ = 0;
    int priority_ = 0;
    UnitIconType iconType_ = UnitIconType::Icon;
    bool equipMode_ = false, closing_ = false, rebuilding_ = false;
};
