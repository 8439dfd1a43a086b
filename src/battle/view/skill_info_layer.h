// The list of a unit's active skills with their gauges. While the unit may act, a tap chooses a skill for the
// flick, and a tap on the chosen one goes back to the smash.
#pragma once

#include <cstdint>

#include "battle/rules/skill_info.h"
#include "framework/media/ui/list_view.h"

class BattleViewContext;

class SkillInfoLayerEventListener {
public:
    virtual ~SkillInfoLayerEventListener() = default;
    virtual void onSkillInfoClose() = 0;
    // Both are 0 when the unit has no such skill. Its gauge need not be full.
    virtual void onSkillInfoSelect(std::uint64_t skillId, std::uint64_t userSkillId) = 0;
};

class SkillInfoLayer : public engine::Layer, public tamselApp::ui::QXListViewEventListener {
public:
    // Null without unit or context; the listener may be null.
    static SkillInfoLayer* createLayer(BattleUnitData* unit, const Battle::SkillPointers& skills,
                                       bool selectable, const BattleViewContext* context,
                                       SkillInfoLayerEventListener* listener);
    // While the list is touched or slides.
    bool isOperatingListView() const { return list_->isOperating(); }

    void itemTouchSelected(tamselApp::ui::QXListView* list,
                           tamselApp::ui::QXListViewEventArgs* args) override;

private:
    void createSkillInfo(const Battle::SkillPointers& skills, bool selectable);
    void fillList(const Battle::SkillPointers& skills, bool selectable);
    void callbackActiveSkillSelect(engine::Object* sender);
    // What a tap on that row stands for; may be null.
    const Battle::SkillInfo* callbackActiveSkillSelectSub(int row) const;
    void callbackClose(engine::Object* sender);

    SkillInfoLayerEventListener* listener_ = nullptr;
    BattleUnitData* unit_ = nullptr;
    tamselApp::ui::QXListView* list_ = nullptr;  // below it
};
