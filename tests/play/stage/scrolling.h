// The bar beside the stage's lists.
#pragma once

#include "framework/media/ui/scroll_bar.h"

namespace stage {

// At the right edge of the list, which has its rows already. It can be dragged.
void addScrollBar(engine::Node* list, tamselApp::ui::QXScrollView* view);

}  // namespace stage
