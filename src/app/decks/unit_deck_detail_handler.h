// Listens to a list or pager of unit icons: a long touch on one opens that unit's detail, whose requests go
// on to the screen.
#pragma once

#include <vector>

#include "framework/core/platform/not_built_yet.h"
#include "framework/media/ui/pager.h"

class UnitDeckDetailHandler : public tamselApp::ui::QXPagerEventListener {
public:
    // Where the popup opens, and who sends what it asks for.
    struct Host {
        using Request = engine::Callback<void(engine::Node*)>;

        engine::Layer* layer = nullptr;
        int zOrder = 0;
        Request skillEquipClose, skillSealed, favorite, skillRemove;
    };

    void setup(tamselApp::ui::QXListView*, const std::vector<engine::Node*>&, const Host&) {
        NOT_BUILT_YET("the detail of a deck's unit");
    }
};
