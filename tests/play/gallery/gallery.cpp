#include "play/gallery/gallery.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/background_layer.h"
#include "app/widgets/screen.h"
#include "client/data/user_master_data.h"
#include "engine/draw/gl_state.h"
#include "support/installed_downloads.h"

SCENE_DOOR(GalleryScene)

INSTANTIATE_TEST_SUITE_P(In, Gallery, play::kLanguages, play::languageName);

void GalleryScene::initScene() {
    addChild(BackgroundLayer::create(BackgroundLayer::kCommon));
}

void GalleryScene::caption(const std::string& text, const engine::Point& at) {
    screen::addLabel(this, text, {.size = 9, .shadow = engine::kBlack}, {.at = at, .z = 1});
}

void GalleryScene::addChrome(const std::string& hint) {
    screen::add(this, SceneHeader::create(this), {.z = 4})->getView()->setData(sampleDashboard());
    addChild(SceneFooter::create(this, FooterView::kUnit, true), 4);
    auto* const bar = screen::add(this, BottomNavibarLayer::create(), {.z = 3});
    bar->showBackGround();
    bar->showBackButton({this, &GalleryScene::pressed});
    bar->showMarqueeJson(hint);
}

DashboardInfo sampleDashboard() {
    return {
        .base_mesh_name = "Bang Kok Noi",
        .level = 12,
        .exp = UserMasterData::getNextUserRankExp(11) + UserMasterData::getNextUserRankExpRelative(12) / 2,
        .stamina = 20,
        .max_stamina = 30,
        .stamina_recovery_second = 300,
        .stamina_full_recover_second = 9 * 300 + 245,
        .current_money = 48'250,
        .kpoint = 135,
        .country = "th"};
}

GalleryVisit::GalleryVisit(const std::string& language)
    : player(play::startingAt<GalleryScene>({.options = {"--language", language}})) {
    player.inside([] { support::installDownloads(); });
}

int GalleryVisit::look(const std::string& name, float after) {
    play::look(player, name, after);
    return player.inside([] { return engine::gl::drawCalls(); });
}

int GalleryVisit::presses() {
    player.pass(0.5f);
    return player.inside([] { return gallery()->presses; });
}
