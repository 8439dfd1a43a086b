// The band under the header of the two lists: alone or with others, the kind of quest, and the player's area.
#pragma once

#include "engine/scene/layer.h"
#include "engine/ui/menu_items.h"

class QuestHeader : public engine::Layer {
public:
    // With a handler it has a button that shows the next kind of quest. Null for a guest, who chooses none.
    static QuestHeader* create(engine::MenuItem::Handler switchQuest = {});

private:
    void build(engine::MenuItem::Handler switchQuest);
};
