// Benchmarks for two lists, at rest and while scrolling: the quests of a stage, and the special stages with
// their countdowns. The baseline only draws the same quads.
#include "app/views/scroll_view.h"
#include "app/widgets/descendants.h"
#include "bare_quads.h"
#include "client/base/format_text.h"
#include "client/data/cache_update_manager.h"
#include "client/quests/quest_manager.h"
#include "client/storage/zq_database_manager.h"
#include "framework/core/util/time_helper.h"
#include "on_phone.h"

namespace {

constexpr int kFirstSpecialStage = 20001, kSpecialStages = 7;
constexpr int kFramesToSlideIn = 90;
// Distance by which the list is dragged past its edge, in points. It makes even a short list move.
constexpr float kPull = 80;
constexpr long kSecondsLeft = 3000;

// Selects the first tower, with all of its quests unlocked.
void chooseStage() {
    const JSON::Document stages = JSON::parse(R"({"stages": [{"stage_id": 10001}]})");
    bench::require(QuestManager::sharedData()->getQuestStageData()->setStageModel(stages),
                   "setting the stage");
    questChoice().questType = QuestType::Normal;
}

// Unlocks all special stages and gives each of them an event, so that every row has two countdowns.
void openSpecialStages() {
    std::string spans;
    for (int index = 0; index < kSpecialStages; ++index)
        spans += formatText(
            R"(%s{"stage_id": %d, "end_at": %ld, "text": "Half stamina", "text_color": "#ffffff"})",
            index > 0 ? "," : "", kFirstSpecialStage + index,
            tamselBase::util::QVTimeHelper::time() + kSecondsLeft);
    const JSON::Document reply =
        JSON::parse(R"({"conditions": [)" + spans + R"(], "events": [)" + spans + "]}");
    QuestEventDataObject* const events = QuestManager::sharedData()->getQuestEventData();
    events->parseSpecialStageConditionJsonResponse(reply);
    events->parseSpecialStageEventJsonResponse(reply);
    CacheUpdateManager::getInstance()->updateSpecialQuestConditionUpdatedDay();
    questChoice().questType = QuestType::Special;
}

// Disables the guide and the advice, which would cover the lists.
void disableGuideAndAdvice() {
    ZQDatabaseManager* const records = ZQDatabaseManager::getInstance();
    records->setQuestTutorialStep(ZQDatabaseManager::kQuestTutorialFinished);
    records->loadAdviceHistory();
    records->advice.quest = false;
    records->saveAdviceHistory();
}

void measureList(benchmark::State& state, SceneDoor door, bool scrolls) {
    disableGuideAndAdvice();
    bench::open(door);
    for (int frame = 0; frame < kFramesToSlideIn; ++frame) engine::Director::shared().frame(false);
    engine::Node* const scene = tamselBase::QVSceneBaseLayer::running();
    const auto views = descendantsOf<QVScrollView>(scene);
    bench::require(views.size() == 1, "finding the list");
    QVScrollView* const view = views.front();
    const float range = view->getMaxOffsetSize().height + kPull;

    bench::BareQuads quads;
    bench::Comparison comparison(state, 1.3);
    int frames = 0;
    float lowest = range, highest = -range;
    for (auto _ : state) {
        const float position = bench::swing(++frames);
        quads.collect(*scene);
        comparison.turn(
            [&] {
                if (scrolls) view->setScrollOffsetY(position * range - kPull);
                bench::playAndDraw();
            },
            [&] { quads.draw(); });
        lowest = std::min(lowest, view->getVisibleOffset().height);
        highest = std::max(highest, view->getVisibleOffset().height);
    }
    bench::require(!scrolls || highest - lowest > kPull / 2, "scrolling");
    state.counters["quads"] = static_cast<double>(quads.count());
}

void quests(benchmark::State& state, bool scrolls) {
    chooseStage();
    measureList(state, doorOf<QuestListScene>, scrolls);
}

void specialStages(benchmark::State& state, bool scrolls) {
    openSpecialStages();
    measureList(state, doorOf<QuestStageScene>, scrolls);
}

void setFrameOptions(benchmark::internal::Benchmark* measure) {
    measure->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(quests, atRest, false)->Apply(setFrameOptions);
BENCHMARK_CAPTURE(quests, scrolling, true)->Apply(setFrameOptions);
BENCHMARK_CAPTURE(specialStages, atRest, false)->Apply(setFrameOptions);
BENCHMARK_CAPTURE(specialStages, scrolling, true)->Apply(setFrameOptions);

}  // namespace

int main(int count, char** arguments) {
    return bench::runOnPhone(count, arguments);
}
