#include "scenes/plain/plain_scene.h"

#include <string_view>

#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/widgets/screen.h"

namespace {

// The menu screens, by how their names begin. The others show before the header's pictures are there, or
// alone.
constexpr struct {
    const char* name;
    FooterView::kTag tab;
} kMenuScreens[] = {
    {"MyPage", FooterView::kHome}, {"Unit", FooterView::kUnit},    {"Skill", FooterView::kUnit},
    {"Quest", FooterView::kQuest}, {"Gacha", FooterView::kGacha},  {"Shop", FooterView::kShop},
    {"Menu", FooterView::kMenu},   {"Profile", FooterView::kMenu}, {"Ranking", FooterView::kMenu},
};

}  // namespace

void showPlainScene(tamselBase::QVSceneBaseLayer* scene, const char* name) {
    constexpr engine::ColorA kNight{28, 30, 72, 255};
    scene->addChild(engine::ColorLayer::create(kNight));
    screen::addLabel(scene, name, {.size = 20, .shadow = engine::kBlack}, {.at = screen::centre()});
    for (const auto& kind : kMenuScreens) {
        if (!std::string_view(name).starts_with(kind.name)) continue;
        scene->addChild(SceneHeader::create(scene));
        scene->addChild(SceneFooter::create(scene, kind.tab, true));
    }
}
