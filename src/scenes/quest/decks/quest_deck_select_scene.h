// The last screen before a quest: the player swipes to a deck and starts, alone or towards a room. What it is
// for stands in the quest choice.
#pragma once

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"
#include "client/quests/quest_choose_data.h"

class QuestDeckSelectScene : public ZQBaseScene<QuestDeckSelectScene>,
                             public HttpJsonloaderDelegate<QuestDeckSelectScene> {
    enum Request : HttpTag {
        kCreateRoom,
        kJoinRoom,
        kSaveSkills,
        kRemoveSkill,
        kSealSkill,
        kFavorite,
        kUnfavorite
    };
    static constexpr int kDetailZ = 8, kWaitingZ = 9;

    // ---- The screen, and the ways out of it
    void initScene() override;
    void createDeckOverviewLayer();
    void addQuestTitleBar();
    void backButtonCallback(engine::Object*);
    void gotoQuestCallback(engine::Object*);
    void startSingleQuest();
    // An OK dialog; the way out may be null.
    void tell(int text, void (QuestDeckSelectScene::*wayOut)());
    void returnStartScene();
    void returnMyPageScene();

    // ---- What the detail of a unit asks for (quest_deck_select_units.cpp)
    void requestSkillSave(engine::Node* detail);
    void requestSkillRemove(engine::Node* skillRow);
    void requestSkillSealed(engine::Node* skillRow);
    void requestFavorite(engine::Node* icon);
    void httpSuccessCallback(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector* connector) override;

    // ---- Towards a room (quest_deck_select_rooms.cpp)
    void showWatchwordButton();
    void setupMultiQuest();

    PlayType playType_ = PlayType::Single;
    std::uint64_t pendingSealedSkill_ = 0;
};
