// The list of stages of the chosen kind: the towers that the player has reached, the newest on top; or the
// special stages that are open; or those of them for which he holds a ticket.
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
    // The rows of each slide in.
    void setupScrollView(const std::vector<QuestStageModel>& stages);
    void setupSPScrollView();
    void onRowChosen(int stageId) override { onChosen_(stageId); }

    Chosen onChosen_;
};
