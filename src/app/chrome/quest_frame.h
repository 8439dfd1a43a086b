// What stands around the content of a quest or room screen: the background of the hour, header and footer,
// the bar with the back button and its hint, and the sparkle under the finger. The content goes at z 0.
#pragma once

#include <string>

#include "app/chrome/footer_view.h"
#include "engine/ui/menu_items.h"

namespace tamselBase {
class QVSceneBaseLayer;
}
class BottomNavibarLayer;
class VantoPollingInterrupter;

struct QuestFrame {
    static constexpr int kQuestHeaderZ = 1, kAboveAllZ = 5;

    // Gives the bar.
    BottomNavibarLayer* addTo(tamselBase::QVSceneBaseLayer* scene) const;

    std::string hintKey;
    engine::MenuItem::Handler back;  // also the back key's
    FooterView::kTag tab = FooterView::kHome;
    bool sparkles = true;
    int sparkleZ = 4;
    VantoPollingInterrupter* interrupter = nullptr;  // whom header and footer ask before they lead away
};
