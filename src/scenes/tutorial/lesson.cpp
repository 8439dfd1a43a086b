#include "scenes/tutorial/lesson.h"

#include "app/guide/hand_guides.h"
#include "app/guide/zq_tutorial_message_layer.h"
#include "app/widgets/screen.h"
#include "battle/rules/battle_field.h"
#include "battle/rules/battle_layers.h"
#include "battle/rules/battle_unit_data.h"

using engine::Node;
using engine::Point;

namespace lesson {

ZQTutorialMessageLayer* addGuide(Node* parent, float height) {
    constexpr float kFromLeft = 0.05f;
    constexpr int kZ = 20480;
    return screen::add(parent, ZQTutorialMessageLayer::create(),
                       {.at = {screen::size().width * kFromLeft, screen::size().height * height}, .z = kZ});
}

void dismiss(ZQTutorialMessageLayer*& guide) {
    if (guide) guide->setListener(nullptr);
    retire(guide);
}

void stopCalling(BattleUnitData& unit) {
    for (Battle::SkillInfo& skill : *unit.mSkills)
        skill.mAppealFlag1 = skill.mAppealFlag2 = skill.mAppealFlag3 = false;
}

Point pointOf(const BattleUnitData& unit) {
    return BattleUnitData::spScene->mMainLayer->convertToWorldSpace(unit.position());
}

Node* addFlickingHand(Node* parent, const BattleUnitData& unit, int z) {
    constexpr float kPull = 0.2f;  // of the window's height
    constexpr float kPullTime = 0.3f;
    const Point from = pointOf(unit);
    NaviOhazikiLayer* const hand = screen::add(parent, NaviOhazikiLayer::create(), {.at = from, .z = z});
    if (hand) hand->start(from, from - Point{0, screen::size().height * kPull}, kPullTime);
    return hand;
}

}  // namespace lesson
