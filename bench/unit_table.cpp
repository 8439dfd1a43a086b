// A scene with header, footer and 300 unit icons, from nothing loaded until it has run its first frame,
// beside the decoding of its pictures alone.
#include "support/unit_table.h"

#include <SDL.h>

#include <set>

#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/background_layer.h"
#include "app/widgets/descendants.h"
#include "client/resources/resource_manager.h"
#include "compare.h"
#include "engine/base/services.h"
#include "engine/scene/director.h"
#include "phone/device/profile.h"
#include "phone/window/running_phone.h"
#include "support/installed_downloads.h"
#include "support/temporary_folder.h"

using namespace tamselBase;

class EmptyScene : public QVScene<EmptyScene> {};
SCENE_DOOR(EmptyScene)

class UnitTableScene : public QVScene<UnitTableScene> {
    void initScene() override {
        addChild(BackgroundLayer::create(BackgroundLayer::kCommon));
        addChild(support::unitTable(support::manyUnits(300)));
        addChild(SceneHeader::create(this));
        addChild(SceneFooter::create(this, FooterView::kUnit, true));
    }
};
SCENE_DOOR(UnitTableScene)

namespace {

void open(SceneDoor door) {
    QVSceneBaseLayer::leave(QVSceneBaseLayer::top(), Transition::Top, door);
    engine::Director::shared().frame(false);
}

void forgetAll() {
    open(doorOf<EmptyScene>);
    SceneHeader::releaseView();
    SceneFooter::releaseView();
    engine::TextureCache::shared().removeAllTextures();
    engine::Director::shared().frame(false);
}

// The files behind the sprites of the scene that runs.
std::vector<engine::Bytes> picturesShown() {
    std::set<std::string> names;
    for (const engine::Sprite* const sprite : descendantsOf<engine::Sprite>(QVSceneBaseLayer::running()))
        names.insert(engine::TextureCache::shared().keyOf(sprite->getTexture()));
    names.erase("");
    std::vector<engine::Bytes> files;
    for (const std::string& name : names)
        if (auto file = engine::files().read(name)) files.push_back(std::move(*file));
    return files;
}

void unitTable(benchmark::State& state) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 0);
    const TemporaryFolder profile;
    doorOf<StartScene> = doorOf<EmptyScene>;
    phone::window::RunningPhone phone(phone::device::loadProfile(profile.path()), {.visible = false});
    bench::require(phone.start(), "the start");
    phone.frame();
    for (const char* archive : {"BOOT.DAT", "FONTS.DAT", "DATA.DAT"})
        util::GlobalNtyPool::attach(archive, nullptr, util::GNP::ATTACH_NOW);
    ResourceManager::fontLoader("NotoSansThai-Bold.ttf", kGameFont);
    support::installDownloads();

    open(doorOf<UnitTableScene>);
    bench::require(descendantsOf<UnitIcon>(QVSceneBaseLayer::running()).size() == 300, "the icons");
    const std::vector<engine::Bytes> pictures = picturesShown();
    state.counters["pictures"] = static_cast<double>(pictures.size());

    bench::Comparison comparison(state, 1.5);
    for (auto _ : state) {
        forgetAll();
        comparison.turn([] { open(doorOf<UnitTableScene>); },
                        [&] {
                            for (const engine::Bytes& file : pictures)
                                bench::require(engine::Image::decode(file).has_value(), "decoding");
                        });
    }
    forgetAll();
}
BENCHMARK(unitTable)->Iterations(31)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
