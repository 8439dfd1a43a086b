// A scene with header, footer and 300 unit icons, from nothing loaded until it has run its first frame,
// beside the decoding of its pictures alone.
#include "support/unit_table.h"

#include <set>

#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/scene/background_layer.h"
#include "app/widgets/descendants.h"
#include "compare.h"
#include "engine/base/services.h"
#include "engine/scene/director.h"
#include "screens.h"

using namespace tamselBase;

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

using bench::open;

void forgetAll() {
    bench::closeScreen();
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

void measure(benchmark::State& state) {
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

void unitTable(benchmark::State& state) {
    bench::onPhone([&] { measure(state); });
}
BENCHMARK(unitTable)->Iterations(31)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
