#include "scenes/tutorial/first_run_page.h"

#include "app/widgets/screen.h"

using namespace engine;

Layer* addBGLayer(Node* scene, const char* background) {
    constexpr int kPageTag = 0;
    scene->removeChildByTag(kPageTag);
    Layer* const page = screen::add(scene, Layer::create(), {.tag = kPageTag});
    screen::addPicture(page, background, {.at = screen::centre()});
    return page;
}

Layer* addBaseFrame(Node* scene) {
    Layer* const page = addBGLayer(scene, "tutorial_bg.png");
    screen::addPicture(page, "tutorial_line.png", {.at = screen::centre(), .z = 1});
    return page;
}
