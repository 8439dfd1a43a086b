// The deck choice sends what the detail popup of a unit asks for. The popup has changed the caches already.
#include "app/units/unit_icon.h"
#include "client/data/skill_cache.h"
#include "framework/core/platform/not_built_yet.h"
#include "scenes/quest/decks/quest_deck_select_scene.h"

using namespace engine;

void QuestDeckSelectScene::requestSkillSave(Node*) {
    NOT_BUILT_YET("saving a unit's skills from the deck choice");
}

void QuestDeckSelectScene::requestSkillRemove(Node*) {
    NOT_BUILT_YET("taking a skill off its unit from the deck choice, and resetting its row");
}

void QuestDeckSelectScene::requestSkillSealed(Node*) {
    NOT_BUILT_YET("sealing a skill from the deck choice");
}

void QuestDeckSelectScene::requestFavorite(Node* icon) {
    auto* const unit = dynamic_cast<UnitIcon*>(icon);
    if (unit && unit->callFavoriteAPI(this, kFavorite, kUnfavorite)) showLoadingLayer(kWaitingZ);
}

void QuestDeckSelectScene::httpSuccessCallback(HttpConnector* connector) {
    constexpr int kUnequippedText = 1073;
    closeLoadingLayer();
    if (connector->identifier <= kJoinRoom) return enterRoom(*connector);
    if (connector->identifier == kRemoveSkill) tell(kUnequippedText, nullptr);
    if (connector->identifier == kSealSkill)
        SkillCache::getInstance()->deleteCache(std::exchange(pendingSealedSkill_, 0));
}

// After a refusal the caches are wrong, so the game starts anew.
bool QuestDeckSelectScene::httpErrorCallback(HttpConnector* connector) {
    constexpr struct {
        Request request;
        int code, text;
    } kRefusals[] = {
        {kSaveSkills, 24001, 92},  {kSaveSkills, 24003, 93},  {kSaveSkills, 24004, 94},
        {kRemoveSkill, 24001, 92}, {kRemoveSkill, 24003, 93}, {kRemoveSkill, 24004, 94},
        {kSealSkill, 33001, 141},
    };
    closeLoadingLayer();
    if (connector->identifier <= kJoinRoom) return showRoomRefusal(*connector);
    for (const auto& refusal : kRefusals) {
        if (refusal.request != connector->identifier || refusal.code != connector->getErrorResponseCode())
            continue;
        tell(refusal.text, &QuestDeckSelectScene::returnStartScene);
        restartConnectionQueueWithReset();
        return true;
    }
    return false;
}
