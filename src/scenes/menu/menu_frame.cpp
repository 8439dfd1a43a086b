#include "scenes/menu/menu_frame.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"

using tamselBase::QVSceneBaseLayer;

void MenuFrame::addTo(QVSceneBaseLayer* scene) const {
    enum Z { kBarZ = 1, kChromeZ, kSparkleZ };

    screen::add(scene, SceneHeader::create(scene), {.z = kChromeZ})->getView()->showTitleBar(title);
    scene->addChild(SceneFooter::create(scene, FooterView::kMenu, true), kChromeZ);
    if (back) screen::add(scene, BottomNavibarLayer::create(), {.z = kBarZ})->showBackButton(back);
    if (sparkles)
        screen::add(scene, TouchEffectLayer::create(), {.z = kSparkleZ})
            ->setFistEffectSize({}, TouchEffectLayer::kFooterArea);
}
