// The list of stages of the chosen type: the towers that the player has reached (newest at the top), the open
// special stages, or the open stages for which the player has a ticket.
#pragma once

#include <functional>
#include <vector>

#include "client/quests/quest_stage_data.h"
#include "scenes/quest/lists/base_quest_list_view_layer.h"

class QuestStageLayer : public BaseQuestListViewLayer {
public:
    using Chosen = std::function<void(int stageId)>;
    static QuestStageLayer* create(Chosen chosen);

    static bool hasMultiOnlyQuest(const QuestStageModel& stage);

private:
    void showMenuLine();
    void showSPMenuline();
    // Slide in the rows of the normal stages and of the special stages.
    void setupScrollView(const std::vector<QuestStageModel>& stages);
    void setupSPScrollView();
    void onRowChosen(int stageId) override { onChosen_(stageId); }

    Chosen onChosen_;
};
