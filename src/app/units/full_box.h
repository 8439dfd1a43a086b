// Checks whether the player has room for more units or skills. Call this before anything that gives the
// player units or skills. If there is no room, a popup opens with links to the screens where the player can
// make room.
//
//     if (FullUnitBox<GachaScene>::checkAndPopup(this)) return;
#pragma once

namespace tamselBase {
class QVSceneBaseLayer;
}
class CommonPopupContentLayerDelegate;

// These functions return true if they show the popup. `checkAndPopup` shows it only if the box contains more
// items than its capacity. If `onlyWhenOver` is false, `popup` always shows it, but without the number of
// surplus items. Use this when the server has refused a request. `backKeyListener` is notified when the
// player closes the popup with the back key.
struct UnitBoxCheck {
    static bool checkAndPopup(tamselBase::QVSceneBaseLayer* scene) { return popup(scene, true); }
    static bool popup(tamselBase::QVSceneBaseLayer* scene, bool onlyWhenOver,
                      CommonPopupContentLayerDelegate* backKeyListener = nullptr);
};

struct SkillBoxCheck {
    static bool checkAndPopup(tamselBase::QVSceneBaseLayer* scene) { return popup(scene, true); }
    static bool popup(tamselBase::QVSceneBaseLayer* scene, bool onlyWhenOver,
                      CommonPopupContentLayerDelegate* backKeyListener = nullptr);
};

template <class T>
using FullUnitBox = UnitBoxCheck;
template <class T>
using FullSkillBox = SkillBoxCheck;
