#include "app/loading/night_view.h"

#include "app/loading/loading_animation_layer.h"
#include "app/widgets/screen.h"

engine::Sprite* addNightView(engine::Node* parent, int z) {
    return screen::addPicture(parent, "system_loading_night.jpg", {.at = screen::centre(), .z = z});
}

void addNightLoader(engine::Node* parent) {
    addNightView(parent);
    screen::add(parent, LoadingAnimationLayer::create())->setViewMode(LoadingAnimationLayer::kCentred);
}
