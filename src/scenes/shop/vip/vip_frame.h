// What stands around the publisher's two screens, the VIP room and the entry of codes: a darkened background,
// header, footer, and the bar whose back button leads home. The content goes at z 0.
#pragma once

#include "engine/ui/menu_items.h"

namespace tamselBase {
class QVSceneBaseLayer;
}

inline constexpr int kVipWaitingZ = 12;

void addVipFrame(tamselBase::QVSceneBaseLayer* scene, engine::MenuItem::Handler back);
