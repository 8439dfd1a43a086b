// The scroll bar for the stage's lists.
#pragma once

#include "framework/media/ui/scroll_bar.h"

namespace stage {

// Adds a draggable scroll bar at the right edge of the list. The list must already contain its rows.
void addScrollBar(engine::Node* list, tamselApp::ui::QXScrollView* view);

}  // namespace stage
