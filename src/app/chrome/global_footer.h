// A scene's place for the one footer: it takes the view from whichever scene had it, and leads its tabs away
// from this one.
//
//     addChild(GlobalFooter<MenuScene>::create(this, FooterView::kMenu, true), 2, kFooterTag);
#pragma once

#include "app/chrome/date_change_listener.h"
#include "app/chrome/footer_view.h"
#include "app/chrome/polling_interrupter.h"

class SceneFooter : public DateChangeLayer, public FooterControler {
public:
    static constexpr int kViewTag = 1;

    // Without `moveArrow` the tab counts only for the first footer of all.
    static SceneFooter* create(tamselBase::QVSceneBaseLayer* scene, FooterView::kTag tab, bool moveArrow);
    ~SceneFooter() override;
    // Takes the view, with its touches on, and forgets the interrupter.
    void initFooter(tamselBase::QVSceneBaseLayer* scene, FooterView::kTag tab, bool moveArrow);
    // Null while another scene has it.
    FooterView* getView() const { return getChildByTag<FooterView>(kViewTag); }
    tamselBase::QVSceneBaseLayer* getScene() const { return scene_; }
    // The next scene gets a new footer: at the end of a program that counts its objects.
    static void releaseView();

    bool moveTopScene(FooterView::kTag tab) override;

    // A scene that is uncovered takes the view back, if nobody has given it.
    void enter() override;

    VantoPollingInterrupter* interrupter = nullptr;  // not owned

private:
    void attachView(FooterView::kTag tab, bool moveArrow);
    // To a `Next`, unless this scene is a `Shown` or its interrupter objects.
    template <class Shown, class Next = Shown>
    bool switchToScene(int sceneId, tamselBase::Transition transition = tamselBase::Transition::Top);

    tamselBase::QVSceneBaseLayer* scene_ = nullptr;  // which holds this layer
    FooterView::kTag tab_ = FooterView::kNone;       // that was lit here
};

template <class T>
using GlobalFooter = SceneFooter;
