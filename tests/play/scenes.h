// Short cuts to a scene, for play-throughs that are not about the way there. They need only its name.
//
//     Player player(startingAt<MenuScene>({.settings = server.settingsFile()}));
//     openScene<OptionScene>(player);
#pragma once

#include "app/scene/qv_scene.h"
#include "play/player.h"

namespace play {

// Within `Player::inside` only, before the game starts. Settings, sound, the font and the installed archives
// are then as the boot leaves them; nobody is signed in and nothing is downloaded. Later ways to StartScene
// lead to the real one.
void skipBootFor(SceneDoor door);

// The scene is the game's first, at every start.
template <class Scene>
Setup startingAt(Setup setup = {}) {
    setup.prepare = [earlier = setup.prepare](Player& player) {
        if (earlier) earlier(player);
        player.inside([] { skipBootFor(doorOf<Scene>); });
    };
    return setup;
}

// From the scene that shows, as if that had asked for it.
template <class Scene>
void openScene(Player& player, tamselBase::Transition transition = tamselBase::Transition::Replace) {
    using tamselBase::QVSceneBaseLayer;
    player.inside(
        [](int how) {
            QVSceneBaseLayer::leave(QVSceneBaseLayer::top(), tamselBase::Transition(how), doorOf<Scene>);
        },
        int(transition));
    player.frame();
}

}  // namespace play
