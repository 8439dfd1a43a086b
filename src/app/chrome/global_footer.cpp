#include "app/chrome/global_footer.h"

#include "app/scene/redirect_scene.h"
#include "app/widgets/interaction_control.h"
#include "app/widgets/pressed_event.h"

using namespace engine;
using namespace tamselBase;

SceneFooter* SceneFooter::create(QVSceneBaseLayer* scene, FooterView::kTag tab, bool moveArrow) {
    return createWith<SceneFooter>([&](SceneFooter& footer) {
        if (!footer.init()) return false;
        footer.initFooter(scene, tab, moveArrow);
        return true;
    });
}

SceneFooter::~SceneFooter() {
    if (m_view && m_view->getController() == this) m_view->setController(nullptr);
}

void SceneFooter::initFooter(QVSceneBaseLayer* scene, FooterView::kTag tab, bool moveArrow) {
    scene_ = scene;
    setListenerScene(scene);
    interrupter = nullptr;
    attachView(tab, moveArrow);
}

void SceneFooter::attachView(FooterView::kTag tab, bool moveArrow) {
    if (!m_view) {
        m_view = FooterView::create(tab, this);
        m_view->retain();
    }
    m_view->removeFromParent();
    InteractionLock::release(m_view);
    m_view->setController(this);
    m_view->resetBadge();
    if (moveArrow) m_view->setArrowPositionChange(tab);
    tab_ = m_view->getCurrentTab();
    m_view->setTouchEnabled(true);
    addChild(m_view, 0, kViewTag);
}

void SceneFooter::enter() {
    Layer::enter();
    if (!getView()) attachView(tab_, true);
}

template <class Shown, class Next>
bool SceneFooter::switchToScene(int sceneId, Transition transition) {
    if (dynamic_cast<QVScene<Shown>*>(scene_) || !VantoPollingInterrupter::mayLeave(interrupter, sceneId))
        return false;
    QVSceneBaseLayer::leave(scene_, transition, doorOf<Next>);
    return true;
}

bool SceneFooter::moveTopScene(FooterView::kTag tab) {
    switch (tab) {
        case FooterView::kHome:
            logPressed("Pressed:UI:FooterView:MyPageScene");
            return switchToScene<MyPageViewScene, MyPageScene>(RedirectScene::kMyPage);
        case FooterView::kUnit:
            logPressed("Pressed:UI:FooterView:UnitMenuScene");
            return switchToScene<UnitMenuScene>(RedirectScene::kUnitMenu);
        case FooterView::kQuest:
            logPressed("Pressed:UI:FooterView:QuestSelectScene");
            return switchToScene<QuestSelectScene>(RedirectScene::kQuestSelect);
        case FooterView::kGacha:
            logPressed("Pressed:UI:FooterView:GachaScene");
            return switchToScene<GachaScene>(RedirectScene::kGacha);
        case FooterView::kShop:
            logPressed("Pressed:UI:FooterView:ShopScene");
            switchToScene<ShopScene>(RedirectScene::kShop, Transition::Push);
            return true;
        case FooterView::kMenu:
            logPressed("Pressed:UI:FooterView:MenuScene");
            return switchToScene<MenuScene>(RedirectScene::kMenu);
        default:
            return false;
    }
}
