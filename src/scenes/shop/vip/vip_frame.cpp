#include "scenes/shop/vip/vip_frame.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/background_layer.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

void addVipFrame(tamselBase::QVSceneBaseLayer* scene, MenuItem::Handler back) {
    enum Z { kBarZ = 9, kChromeZ = 10, kSparkleZ = 13 };
    enum Tag { kFooterTag = 0, kHeaderTag = 1, kBarTag = 9 };
    scene->addChild(BackgroundLayer::create(BackgroundLayer::kCommon));
    scene->addChild(ColorLayer::create({0, 0, 0, 128}));
    scene->addChild(TouchEffectLayer::create(), kSparkleZ);
    scene->addChild(SceneHeader::create(scene), kChromeZ, kHeaderTag);
    scene->addChild(SceneFooter::create(scene, FooterView::kUnit, true), kChromeZ, kFooterTag);

    auto* const bar = screen::add(scene, BottomNavibarLayer::create(), {.z = kBarZ, .tag = kBarTag});
    bar->showBackGround();
    bar->showBackButton(back);
    bar->showMarqueeJson("Vip");
    UIAnimation::grow(bar);
}
