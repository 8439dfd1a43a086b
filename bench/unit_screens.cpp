// A table of 500 units beside one of 50 with the same faces: until its first frame, and scrolling. And what
// 100 visits of the unit screens leave behind, beside 10; for these this program is also the game.
#include <malloc.h>

#include "app/widgets/descendants.h"
#include "game/program.h"
#include "play/home.h"
#include "play/scenes.h"
#include "scenes/unit/table/unit_table_layer.h"
#include "screens.h"
#include "support/unit_table.h"

// Only in the build with checks, which has a heap of its own.
extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

using tamselBase::QVSceneBaseLayer;

constexpr std::size_t kFew = 50, kMany = 500;

// The newest come first, so every table begins with the same fifty.
std::vector<UserCardInfo> boxOf(std::size_t count) {
    const std::vector<UserCardInfo> faces = support::manyUnits(kFew);
    std::vector<UserCardInfo> units;
    for (std::size_t i = 0; i < count; ++i) {
        units.push_back(faces[i % kFew]);
        units.back().id = i + 1;
        units.back().created_at = static_cast<std::int64_t>(kMany - i);
    }
    return units;
}

UnitTableLayer* addTable(const std::vector<UserCardInfo>& units) {
    UnitTableLayer* const table = screen::add(QVSceneBaseLayer::running(), UnitTableLayer::create(units));
    table->showUnits();
    return table;
}

void opening(benchmark::State& state) {
    const std::vector<UserCardInfo> many = boxOf(kMany), few = boxOf(kFew);
    const auto show = [](const std::vector<UserCardInfo>& units) {
        UnitTableLayer* const table = addTable(units);
        bench::playAndDraw();
        table->removeFromParent();
    };
    bench::Comparison comparison(state, 1.5);
    for (auto _ : state) comparison.turn([&] { show(many); }, [&] { show(few); });
}
BENCHMARK(opening)->Iterations(51)->UseManualTime()->Unit(benchmark::kMillisecond);

// To and fro over the rows that both have.
void scrolling(benchmark::State& state) {
    constexpr int kFramesPerSwing = 60;
    constexpr float kWay = 200;
    const engine::Ref<UnitTableLayer> many = addTable(boxOf(kMany)), few = addTable(boxOf(kFew));
    float way = 0;
    const auto scroll = [&](UnitTableLayer* shown, UnitTableLayer* hidden) {
        shown->setVisible(true);
        hidden->setVisible(false);
        auto* const view = descendantsOf<tamselApp::ui::QXScrollView>(shown).front();
        view->setScrollOffsetY(view->getMaxOffsetSize().height - way);
        bench::playAndDraw();
    };
    bench::Comparison comparison(state, 1.1);
    int frames = 0;
    for (auto _ : state) {
        way = kWay * std::abs(1 - 2.f * static_cast<float>(++frames % kFramesPerSwing) / kFramesPerSwing);
        comparison.turn([&] { scroll(many.get(), few.get()); }, [&] { scroll(few.get(), many.get()); });
    }
    QVSceneBaseLayer::running()->removeAllChildren();
}
BENCHMARK(scrolling)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

double bytesInUse() {
    return static_cast<double>(__sanitizer_get_current_allocated_bytes
                                   ? __sanitizer_get_current_allocated_bytes()
                                   : mallinfo2().uordblks);
}

struct Left {
    double objects, bytes;
};

// In and out of list and sale in turn, then the home tab.
Left leftBy(play::Player& player, int visits) {
    constexpr engine::Point kHomeTab{26, 25};
    play::openScene<UnitMenuScene>(player, tamselBase::Transition::Top);
    for (int visit = 0; visit < visits; ++visit) {
        const auto open = visit % 2 ? play::openScene<UnitListScene> : play::openScene<UnitSellScene>;
        open(player, tamselBase::Transition::Push);
        player.waitFor(play::picture("cmn_sort.png"));
        player.back();
        player.waitForScene("UnitMenuScene");
    }
    player.tap(kHomeTab);
    player.waitForScene(play::kHomeScene);
    player.pass(3);
    return player.inside([] {
        bench::require(!QVSceneBaseLayer::newest<tamselBase::QVScene<UnitMenuScene>>(), "leaving the hubs");
        return Left{static_cast<double>(engine::Object::liveCount()), bytesInUse()};
    });
}

void visits(benchmark::State& state) {
    for (auto _ : state) {
        play::AtHome home;
        const Left few = leftBy(home.player, 10), many = leftBy(home.player, 100);
        state.counters["objects"] = many.objects;
        state.counters["objects_ratio"] = many.objects / few.objects;
        state.counters["bytes"] = many.bytes;
        state.counters["ratio"] = many.bytes / few.bytes;
    }
}
BENCHMARK(visits)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (std::ranges::count(words, "--driven") > 0) return game::run(words, play::insideOrders());
    benchmark::Initialize(&count, arguments);
    bench::onPhone([] {
        engine::Director::shared().setSeen(true);  // or no pixel would be drawn
        benchmark::RunSpecifiedBenchmarks();
    });
}
