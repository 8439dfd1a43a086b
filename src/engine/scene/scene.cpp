#include "engine/scene/scene.h"

#include "engine/scene/director.h"

namespace engine {

Scene* Scene::create() {
    return createWith<Scene>([](Scene& scene) { return scene.init(); });
}

Scene::Scene() {
    setAnchorPoint({0.5f, 0.5f});
    setIgnoreAnchorPointForPosition(true);
}

bool Scene::init() {
    setContentSize(Director::shared().getWinSize());
    return true;
}

}  // namespace engine
