#include "app/chrome/screen_frame.h"

#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/background_layer.h"
#include "app/scene/quest_ui_util.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

namespace {

constexpr ColorA kShade{0, 0, 0, 128};

void addBackground(Node* scene, ScreenFrame::Background background) {
    if (background == ScreenFrame::kOwnBackground) return;
    if (background == ScreenFrame::kByTimeOfDay) return scene->addChild(QuestUIUtil::createStageBGLayer());
    scene->addChild(BackgroundLayer::create(background == ScreenFrame::kGacha ? BackgroundLayer::kGacha
                                                                              : BackgroundLayer::kCommon));
    if (background == ScreenFrame::kDarkened) scene->addChild(ColorLayer::create(kShade));
}

}  // namespace

TouchEffectLayer* ScreenFrame::addTo(tamselBase::QVSceneBaseLayer* scene,
                                     VantoPollingInterrupter* interrupter) const {
    addBackground(scene, background);
    auto* const header = screen::add(scene, SceneHeader::create(scene), {.z = chromeZ, .tag = headerTag});
    auto* const footer =
        screen::add(scene, SceneFooter::create(scene, tab, true), {.z = chromeZ, .tag = footerTag});
    header->interrupter = footer->interrupter = interrupter;

    if (sparkle == kNoSparkle) return nullptr;
    auto* const sparkles = screen::add(scene, TouchEffectLayer::create(), {.z = sparkleZ});
    if (sparkle == kSparkleWithFooterArea) sparkles->setFistEffectSize({}, TouchEffectLayer::kFooterArea);
    return sparkles;
}

BottomNavibarLayer* ScreenFrame::addBar(Node* scene, const std::string& hintKey,
                                        MenuItem::Handler back) const {
    auto* const layer = screen::add(scene, BottomNavibarLayer::create(), {.z = barZ, .tag = barTag});
    layer->showBackGround();
    layer->showBackButton(back);
    layer->showMarqueeJson(hintKey);
    if (bar == kAnimatedBar) UIAnimation::grow(layer);
    return layer;
}

void ScreenFrame::addBackButton(Node* scene, MenuItem::Handler back) const {
    screen::add(scene, BottomNavibarLayer::create(), {.z = barZ, .tag = barTag})->showBackButton(back);
}

HeaderView* ScreenFrame::headerOf(const Node* scene) {
    for (const auto& child : scene->getChildren())
        if (const auto* const header = dynamic_cast<const SceneHeader*>(child.get()))
            return header->getView();
    return nullptr;
}

void ScreenFrame::showTitle(const Node* scene, HeaderView::TitleBarType title) {
    if (HeaderView* const header = headerOf(scene)) header->showTitleBar(title);
}
