// The bar below the header of the stage list and the quest list. It shows the play mode, the type of the
// quests, and the player's area.
#pragma once

#include "engine/scene/layer.h"
#include "engine/ui/menu_items.h"

class QuestHeader : public engine::Layer {
public:
    // `switchQuest` is called by a button that switches to the next type of quest. If it is empty, there is
    // no such button. Returns null for guests, because they don't choose a quest.
    static QuestHeader* create(engine::MenuItem::Handler switchQuest = {});

private:
    void build(engine::MenuItem::Handler switchQuest);
};
