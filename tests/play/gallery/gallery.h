// The gallery: all that the screens are made of, page by page, with the game's own pictures. No way leads
// here from the game. To look at it:
//
//     PICTURES=/some/folder ctest --test-dir build/address -R 'play/.*Gallery'
//
// Dialogs, popups and editors hang in ../dialogs.
#pragma once

#include <string>

#include "app/scene/zq_base_scene.h"
#include "client/data/player_records.h"
#include "play/scenes.h"
#include "play/steps.h"

// An empty wall that remembers what was pressed on it.
class GalleryScene : public ZQBaseScene<GalleryScene> {
public:
    void initScene() override;
    void pressed(engine::Object* sender) { ++presses; }

    // Small, under a thing.
    void caption(const std::string& text, const engine::Point& at);
    // Header with a player's values, footer, and the bar with its back button.
    void addChrome(const std::string& hint);

    int presses = 0;
};

inline GalleryScene* wall() {
    return GalleryScene::thisInstance();
}

// Rank 12, and 20 of 30 stamina; the next point comes in 245 seconds.
DashboardInfo sampleDashboard();

// A visitor who reads that language, in front of an empty wall.
class GalleryVisit : public testing::Test {
protected:
    explicit GalleryVisit(const std::string& language = "en");

    // Hangs a page, a function without captures, on a fresh wall.
    template <class Page>
    void open(Page page) {
        play::openScene<GalleryScene>(player, tamselBase::Transition::Top);
        player.inside(page);
    }
    // Keeps the picture of so much later, and gives the draw calls that it took.
    int look(const std::string& name, float after = 1);
    int presses();

    play::Player player;
};

class Gallery : public GalleryVisit, public testing::WithParamInterface<std::string> {
protected:
    Gallery() : GalleryVisit(GetParam()) {}
};
