// A benchmark for parsing the unit list of an experienced player and storing it in the cache. The baseline
// only parses the text with yajl.
#include "client/data/unit_cache.h"

#include <yajl/yajl_tree.h>

#include "compare.h"

namespace {

constexpr int kUnits = 5000;

std::string unitList() {
    std::string text = R"({"user_item_cards":[],"user_cards":[)";
    for (int id = 1; id <= kUnits; ++id)
        text +=
            R"({"id":)" + std::to_string(1000000 + id) +
            R"(,"quantity":1,"card_id":110212,"hit_point":4210,"attack":1870,"reach":310,)"
            R"("luck_with_bonus":12,"level":40,"exp":182000,"favorite":false,)"
            R"("active_skill_ids":[5001,5002,null,null],"support_skill_level":3,"created_at":1456790400},)";
    text.back() = ']';
    return text + "}";
}

void unitRecords(benchmark::State& state) {
    const std::string reply = unitList();
    UnitCache& cache = *UnitCache::getInstance();
    bench::Comparison comparison(state, 2);
    for (auto _ : state) {
        cache.resetCache();
        // Declared outside the measured functions, so that freeing the trees isn't measured.
        JSON::Document own;
        yajl_val bare = nullptr;
        comparison.turn(
            [&] {
                own = JSON::parse(reply);
                cache.updateCache(own);
            },
            [&] { bare = yajl_tree_parse(reply.c_str(), nullptr, 0); });
        bench::require(bare && cache.getUnitNum() == kUnits, "reading the units");
        yajl_tree_free(bare);
    }
}
BENCHMARK(unitRecords)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
