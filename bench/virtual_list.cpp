// A long list must scroll as fast as a short one: 10,000 rows beside 20, by single steps and by jumps as the
// scroll bar makes them.
#include <benchmark/benchmark.h>

#include "engine/scene/director.h"
#include "framework/media/ui/virtual_list_view.h"

namespace {

using namespace tamselApp::ui;

struct Filler : QXVirtualListViewEventListener {
    void reuquestedShowItem(QXVirtualListView*, unsigned index, engine::Node* node) override {
        node->setUserValue(static_cast<int>(index));
    }
};

// `stepOf` gives the distance to the next offset, in points.
template <class StepOf>
void scroll(benchmark::State& state, StepOf&& stepOf) {
    QXVirtualListViewLayoutParam layout;
    layout.kind = QXScrollView::VERTICAL;
    layout.itemCount = static_cast<unsigned>(state.range(0));
    layout.itemSize = {320, 50};
    Filler filler;
    const engine::Ref<engine::Node> stage(engine::Node::create());
    QXVirtualListView* list = QXVirtualListView::create({320, 400}, 12, layout, &filler);
    stage->addChild(list);
    list->start();
    QXScrollView* view = list->getScrollView();
    const float range = view->getMaxOffsetSize().height;
    float offset = range, step = -stepOf(range);
    for (auto _ : state) {
        if (offset + step < 0 || offset + step > range) step = -step;
        view->setScrollOffsetY(offset += step);
    }
    engine::ReleasePool::shared().drain();
}

void scrollByDragging(benchmark::State& state) {
    scroll(state, [](float) { return 12.0f; });
}
BENCHMARK(scrollByDragging)->Arg(20)->Arg(10000);

void scrollByJumps(benchmark::State& state) {
    scroll(state, [](float range) { return range * 0.37f; });
}
BENCHMARK(scrollByJumps)->Arg(20)->Arg(10000);

}  // namespace
