#include "scenes/quest/quest_frame.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/quest_ui_util.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"

namespace {

constexpr int kBarZ = 2, kHeaderAndFooterZ = 3, kSparkleZ = 4;
enum Tag { kHeaderTag = 1, kFooterTag, kBarTag };
constexpr engine::Size kFooterArea{320, 60};

}  // namespace

BottomNavibarLayer* QuestFrame::addTo(tamselBase::QVSceneBaseLayer* scene) const {
    screen::add(scene, QuestUIUtil::createStageBGLayer());
    if (sparkles)
        screen::add(scene, TouchEffectLayer::create(), {.z = kSparkleZ})->setFistEffectSize({}, kFooterArea);
    scene->addChild(SceneHeader::create(scene), kHeaderAndFooterZ, kHeaderTag);
    scene->addChild(SceneFooter::create(scene, tab, true), kHeaderAndFooterZ, kFooterTag);

    auto* const bar = screen::add(scene, BottomNavibarLayer::create(), {.z = kBarZ, .tag = kBarTag});
    bar->showBackGround();
    bar->showBackButton(back);
    bar->showMarqueeJson(hintKey);
    return bar;
}
