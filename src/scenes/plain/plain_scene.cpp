#include "scenes/plain/plain_scene.h"

#include "app/scene/background_layer.h"
#include "app/widgets/screen.h"

void PlainScene::show(const char* name) {
    addChild(BackgroundLayer::create(BackgroundLayer::kCommon));
    screen::addLabel(this, name, {.size = 20, .shadow = engine::kBlack}, {.at = screen::centre()});
}
