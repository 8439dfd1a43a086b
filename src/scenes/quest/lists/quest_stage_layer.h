// The list of stages of the chosen kind: the towers that the player has reached, the newest on top; or the
// special stages that are open; or those of them for which he holds a ticket.
#pragma once

#include <functional>

#include "scenes/quest/lists/base_quest_list_view_layer.h"

class QuestStageLayer : public BaseQuestListViewLayer {
public:
    using Chosen = std::function<void(int stageId)>;
    static QuestStageLayer* create(Chosen chosen);

private:
    void showMenuLine();
    void showSPMenuline();
    void rowChosen(int stageId) override { chosen_(stageId); }

    Chosen chosen_;
};
