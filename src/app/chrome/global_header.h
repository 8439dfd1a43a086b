// A scene's place for the one header: it takes the view from whichever scene had it, and leads its buttons
// away from this one.
//
//     auto* header = screen::add(this, GlobalHeader<MenuScene>::create(this), {.z = 2, .tag = kHeaderTag});
//     header->getView()->showTitleBar(HeaderView::kMenu);
#pragma once

#include "app/chrome/header_view.h"
#include "app/chrome/polling_interrupter.h"
#include "app/scene/qv_scene.h"

class SceneHeader : public engine::Layer, public HeaderControler {
public:
    static constexpr int kViewTag = 1;

    static SceneHeader* create(tamselBase::QVSceneBaseLayer* scene);
    ~SceneHeader() override;
    // Takes the view, without titles and with its buttons on, and forgets the interrupter.
    void initHeader(tamselBase::QVSceneBaseLayer* scene);
    // Null while another scene has it.
    HeaderView* getView() const { return getChildByTag<HeaderView>(kViewTag); }
    tamselBase::QVSceneBaseLayer* getScene() const { return scene_; }
    // The next scene gets a new header: at the end of a program that counts its objects.
    static void releaseView();

    void moveShopScene() override;
    void moveMyMeshScene() override;
    void moveProfileScene() override;

    // A scene that is uncovered takes the view back, if nobody has given it.
    void enter() override;

    VantoPollingInterrupter* interrupter = nullptr;  // not owned

private:
    void attachView();

    tamselBase::QVSceneBaseLayer* scene_ = nullptr;  // which holds this layer
};

template <class T>
using GlobalHeader = SceneHeader;
