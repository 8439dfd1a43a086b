// A benchmark for the frames of the home screen, whose deck alternately stands still and turns. The baseline
// only draws the same quads.
#include "app/views/circle_list_view.h"
#include "app/widgets/descendants.h"
#include "bare_quads.h"
#include "client/data/unit_cache.h"
#include "client/data/user_decks.h"
#include "on_phone.h"
#include "scenes/home/my_page/my_page_view_scene.h"

using namespace engine;

namespace {

constexpr int kMaxDrawCalls = 60, kFramesPerTurn = 50;

void createDeck() {
    UnitCache::Units units;
    auto card = UnitLocalDB::getCardsMaster().begin();
    for (const std::uint64_t id : {1, 2, 3})
        units[id] = {.id = id, .quantity = 1, .card_id = card++->first, .level = 1};
    UnitCache::getInstance()->updateCache(units);
    const JSON::Document decks = JSON::parse(R"([{"deck_id": 1, "cards": [1, 2, 3]}])");
    UserDeckData::getInstance()->setDecksData(decks);
}

void home(benchmark::State& state) {
    SceneBuilderUtil::initialize();
    createDeck();
    MyPageViewScene::sUserLogin = true;
    bench::open(doorOf<MyPageViewScene>);
    bench::playAndDraw();
    Node* const scene = tamselBase::QVSceneBaseLayer::running();
    const auto circles = descendantsOf<QVCircleListView>(scene);
    bench::require(circles.size() == 1, "finding the deck");

    bench::BareQuads quads;
    bench::Comparison comparison(state, 1.3);
    int frames = 0, drawCalls = 0;
    for (auto _ : state) {
        if (++frames % kFramesPerTurn == 0) circles.front()->setIndex(frames / kFramesPerTurn % 3);
        quads.collect(*scene);
        comparison.turn([&] { bench::playAndDraw(), drawCalls = std::max(drawCalls, gl::drawCalls()); },
                        [&] { quads.draw(); });
    }
    state.counters["calls"] = drawCalls;
    bench::require(drawCalls < kMaxDrawCalls, "staying below the limit of draw calls");
}
BENCHMARK(home)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    return bench::runOnPhone(count, arguments);
}
