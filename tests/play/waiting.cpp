#include "play/waiting.h"

#include "app/loading/http_loading_layer.h"
#include "app/scene/qv_scene.h"
#include "app/widgets/descendants.h"

namespace play {

void waitForScreen(Player& player, Line line) {
    constexpr float kSeconds = 60;  // the server may have to draw a map first
    const auto isAwake = [] {
        return descendantsOf<HttpLoadingLayer>(tamselBase::QVSceneBaseLayer::top()).empty();
    };
    player.waitUntil([&] { return player.inside(isAwake); }, "the end of the waiting", kSeconds, line);
    player.frame();
}

}  // namespace play
