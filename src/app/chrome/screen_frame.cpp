#include "app/chrome/screen_frame.h"

#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

TouchEffectLayer* ScreenFrame::addTo(tamselBase::QVSceneBaseLayer* scene,
                                     VantoPollingInterrupter* interrupter) const {
    constexpr ColorA kShade{0, 0, 0, 128};
    scene->addChild(BackgroundLayer::create(background));
    if (darkened) scene->addChild(ColorLayer::create(kShade));
    auto* const header = screen::add(scene, SceneHeader::create(scene), {.z = chromeZ, .tag = headerTag});
    auto* const footer =
        screen::add(scene, SceneFooter::create(scene, tab, true), {.z = chromeZ, .tag = footerTag});
    header->interrupter = footer->interrupter = interrupter;
    return screen::add(scene, TouchEffectLayer::create(), {.z = sparkleZ});
}

BottomNavibarLayer* ScreenFrame::addBar(Node* scene, const std::string& hintKey,
                                        MenuItem::Handler back) const {
    auto* const bar = screen::add(scene, BottomNavibarLayer::create(), {.z = barZ, .tag = barTag});
    bar->showBackGround();
    bar->showBackButton(back);
    bar->showMarqueeJson(hintKey);
    UIAnimation::grow(bar);
    return bar;
}

HeaderView* ScreenFrame::headerOf(const Node* scene) const {
    const SceneHeader* const header = scene->getChildByTag<SceneHeader>(headerTag);
    return header ? header->getView() : nullptr;
}

void ScreenFrame::showTitle(const Node* scene, HeaderView::TitleBarType title) const {
    if (HeaderView* const header = headerOf(scene)) header->showTitleBar(title);
}
