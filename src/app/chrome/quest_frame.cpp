#include "app/chrome/quest_frame.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/quest_ui_util.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"

namespace {

constexpr int kBarZ = 2, kHeaderAndFooterZ = 3;
enum Tag { kHeaderTag = 1, kFooterTag, kBarTag };

}  // namespace

BottomNavibarLayer* QuestFrame::addTo(tamselBase::QVSceneBaseLayer* scene) const {
    screen::add(scene, QuestUIUtil::createStageBGLayer());
    if (sparkles)
        screen::add(scene, TouchEffectLayer::create(), {.z = sparkleZ})
            ->setFistEffectSize({}, TouchEffectLayer::kFooterArea);
    auto* const header =
        screen::add(scene, SceneHeader::create(scene), {.z = kHeaderAndFooterZ, .tag = kHeaderTag});
    auto* const footer = screen::add(scene, SceneFooter::create(scene, tab, true),
                                     {.z = kHeaderAndFooterZ, .tag = kFooterTag});
    header->interrupter = footer->interrupter = interrupter;

    auto* const bar = screen::add(scene, BottomNavibarLayer::create(), {.z = kBarZ, .tag = kBarTag});
    bar->showBackGround();
    bar->showBackButton(back);
    bar->showMarqueeJson(hintKey);
    return bar;
}
