#include "scenes/unit/unit_frame.h"

#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/background_layer.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"
#include "app/widgets/ui_animation.h"
#include "client/data/unit_cache.h"

using namespace engine;

void UnitFrame::addTo(tamselBase::QVSceneBaseLayer* scene) const {
    scene->addChild(BackgroundLayer::create(BackgroundLayer::kCommon));
    scene->addChild(TouchEffectLayer::create(), sparkleZ);
    scene->addChild(SceneHeader::create(scene), chromeZ, headerTag);
    scene->addChild(SceneFooter::create(scene, FooterView::kUnit, true), chromeZ, footerTag);
}

BottomNavibarLayer* UnitFrame::addBar(Node* scene, const std::string& hintKey, MenuItem::Handler back) const {
    auto* const bar = screen::add(scene, BottomNavibarLayer::create(), {.z = barZ, .tag = barTag});
    bar->showBackGround();
    bar->showBackButton(back);
    bar->showMarqueeJson(hintKey);
    UIAnimation::grow(bar);
    return bar;
}

HeaderView* UnitFrame::headerOf(const Node* scene) const {
    const SceneHeader* const header = scene->getChildByTag<SceneHeader>(headerTag);
    return header ? header->getView() : nullptr;
}

void UnitFrame::showTitle(const Node* scene, HeaderView::TitleBarType title) const {
    if (HeaderView* const header = headerOf(scene)) header->showTitleBar(title);
}

Sprite* addPickPanel(Node* scene, int zOrder, int tag) {
    constexpr float kAboveCount = 133;
    Sprite* const panel = screen::addPicture(scene, "unit_skill_sell_bg.png", {.z = zOrder, .tag = tag});
    panel->setPosition(screen::centre().x, kAboveCount + screen::middleOf(panel).y);
    return panel;
}

void requestUnits(HttpJsonloader* scene, HttpTag tag) {
    const CacheUpdateRequest request = UnitCache::getInstance()->getUpdateRequest();
    scene->setHttpConnector(request.method, request.url, request.method == HttpMethod::POST ? "{}" : "", tag);
}
