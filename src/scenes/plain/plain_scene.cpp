#include "scenes/plain/plain_scene.h"

#include "app/widgets/screen.h"

void PlainScene::show(const char* name) {
    constexpr engine::ColorA kNight{28, 30, 72, 255};
    addChild(engine::ColorLayer::create(kNight));
    screen::addLabel(this, name, {.size = 20, .shadow = engine::kBlack}, {.at = screen::centre()});
}
