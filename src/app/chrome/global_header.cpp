#include "app/chrome/global_header.h"

#include "app/scene/redirect_scene.h"
#include "app/widgets/interaction_control.h"

using namespace engine;
using namespace tamselBase;

namespace {

constexpr int kHiddenTitleTag = SceneHeader::kViewTag + 1;

// Called when another scene takes over the header view. Hides the title bar and moves it into the old scene's
// layer. `SceneHeader::enter` shows it again when the player returns.
void moveTitleToOldScene(HeaderView* view) {
    Node* const holder = view->getParent();
    const Ref<Node> title = view->getChildByTag(HeaderView::kTitleBarTag);
    if (!holder || !title) return;
    title->removeFromParent();
    title->setVisible(false);
    holder->addChild(title.get(), 0, kHiddenTitleTag);
}

}  // namespace

SceneHeader* SceneHeader::create(QVSceneBaseLayer* scene) {
    return createWith<SceneHeader>([&](SceneHeader& header) {
        if (!header.init()) return false;
        header.initHeader(scene);
        return true;
    });
}

SceneHeader::~SceneHeader() {
    if (m_view && m_view->getController() == this) m_view->setController(nullptr);
}

void SceneHeader::initHeader(QVSceneBaseLayer* scene) {
    scene_ = scene;
    interrupter = nullptr;
    attachView();
}

void SceneHeader::attachView() {
    if (!m_view) {
        m_view = HeaderView::create(this);
        m_view->retain();
    }
    if (!getView()) moveTitleToOldScene(m_view);
    m_view->removeFromParent();
    InteractionLock::release(m_view);
    m_view->setController(this);
    m_view->removeTitleBar();
    m_view->removeSubTitleBar();
    m_view->setTouchEnabled(true);
    m_view->setButtonEnabled(true);
    addChild(m_view, 0, kViewTag);
}

void SceneHeader::enter() {
    Layer::enter();
    if (getView()) return;
    attachView();
    if (const Ref<Sprite> title = getChildByTag<Sprite>(kHiddenTitleTag)) {
        title->removeFromParent();
        title->setVisible(true);
        m_view->showTitleBar(title.get());
    }
}

void SceneHeader::moveShopScene() {
    if (QVSceneBaseLayer::newest<QVScene<ShopScene>>()) return;
    if (VantoPollingInterrupter::mayLeave(interrupter, RedirectScene::kShop))
        QVSceneBaseLayer::leave(scene_, Transition::Push, doorOf<ShopScene>);
}

void SceneHeader::moveMyMeshScene() {
    if (dynamic_cast<QVScene<RankingMyMeshScene>*>(scene_)) return;
    if (VantoPollingInterrupter::mayLeave(interrupter, RedirectScene::kRankingMyMesh))
        QVSceneBaseLayer::leave(scene_, Transition::Top, doorOf<RankingMyMeshScene>);
}

void SceneHeader::moveProfileScene() {
    if (VantoPollingInterrupter::mayLeave(interrupter, RedirectScene::kProfile))
        QVSceneBaseLayer::leave(scene_, Transition::Replace, doorOf<ProfileScene>);
}
