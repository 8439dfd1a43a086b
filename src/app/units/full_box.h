// Before anything that brings units or skills, a scene asks whether there is room. If not, a popup says so
// and leads to the screens that make some.
//
//     if (FullUnitBox<GachaScene>::checkAndPopup(this)) return;
#pragma once

namespace tamselBase {
class QVSceneBaseLayer;
}
class CommonPopupContentLayerDelegate;

// All are true when the popup shows. A box that holds exactly its capacity is not full. `popup` with false is
// for the server's refusal: it shows whatever the counts are, and names none. `backKeyListener` hears
// when the back key has closed it.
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
