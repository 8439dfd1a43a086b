// One row of a skill list or of the skill editor: a skill with its icon and texts, or an empty slot; perhaps
// with a button, and with the icon of the unit that holds the skill.
#pragma once

#include <cstdint>

#include "client/data/unit_records.h"
#include "engine/nodes/sprite.h"
#include "engine/ui/menu_items.h"

class SkillListItem : public engine::Sprite {
public:
    enum class SkillType { Empty, Active, Support, Combo };
    enum class UnitIconType { None, Icon, Button };
    enum class Extenssion { None, TakeOff, Seal };
    enum Tag { kInvalidMarkTag = 1, kButtonMenuTag, kHolderTag };
    using Callback = engine::Callback<void(SkillListItem*)>;

    static SkillListItem* create(const SkillInfo& skill, SkillType type,
                                 UnitIconType iconType = UnitIconType::None,
                                 Extenssion extension = Extenssion::None);
    // Builds it anew; the callbacks stay.
    void resetSkillInfo(const SkillInfo& skill, SkillType type, UnitIconType iconType = UnitIconType::None,
                        Extenssion extension = Extenssion::None);
    // The server has taken the skill off its holder: the caches and the row follow.
    void resetEquipRemoveSkill();

    const SkillInfo& getSkill() const { return skill_; }
    // A row that only looks empty still has a skill.
    bool hasSkill() const { return skill_.id != 0; }

    // ---- Marks
    // Grey: the unit cannot equip it.
    void setEquipInvalidVisible(bool invalid);
    void toggleEquipInvalidVisible() { setEquipInvalidVisible(!isEquipInvalidVisible()); }
    bool isEquipInvalidVisible() const { return getChildByTag(kInvalidMarkTag)->isVisible(); }
    // A unit holds it.
    void setOtherEquiped(bool equipped) { equipped_ = equipped; }
    void toggleOtherEquiped() { equipped_ = !equipped_; }
    bool isOtherEquiped() const { return equipped_; }

    // ---- Buttons
    void setButtonEnabled(bool enabled);
    void setButtonTouchPriority(int priority);
    Callback removeCallback, sellCallback, unitIconCallback;

private:
    void buildLayoutForSkillTypeAction(engine::Node* icon, UnitIconType iconType);
    void buildLayoutForCardSkill(engine::Node* icon, bool showsLevel);
    void buildEquipUnitIcon(UnitIconType iconType);
    void buildButton(Extenssion extension);
    void addButton(engine::Sprite* picture, engine::MenuItem::Handler handler, const engine::Point& at, int z,
                   Tag tag);
    void setItemColor(const engine::Color& color);

    void pushRemoveButton(engine::Object*) { removeCallback(this); }
    void pushSellButton(engine::Object*) { sellCallback(this); }
    void pushUnitIcon(engine::Object*) { unitIconCallback(this); }

    SkillInfo skill_;
    bool equipped_ = false;
};
