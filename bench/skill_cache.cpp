// A benchmark for updating the skill cache with the skills of an experienced player. The baseline only reads
// the files that describe the skills, each of them once.
#include "client/data/skill_cache.h"

#include "client/base/format_text.h"
#include "on_phone.h"

namespace {

constexpr int kSkills = 550, kElements = 5, kWeapons = 6, kExtensions = 6;

// Returns the skill ID for one combination of element and weapon.
int skillId(int kind) {
    return 10'000'001 + 100'000 * (1 + kind / kWeapons) + 10'000 * (1 + kind % kWeapons);
}

std::string skillList() {
    std::string text;
    for (int id = 1; id <= kSkills; ++id)
        text += formatText(R"(,{"id":%d,"active_skill_id":%d,"skill_extension_id":%d,"level":%d})", id,
                           skillId(id % (kElements * kWeapons)), id % (kExtensions + 1), 1 + id % 10);
    text.front() = '[';
    return text + "]";
}

void skillRecords(benchmark::State& state) {
    const JSON::Document reply = JSON::parse(skillList());
    SkillCache& cache = *SkillCache::getInstance();
    bench::Comparison comparison(state, 2);
    for (auto _ : state)
        comparison.turn([&] { cache.updateCache(reply); },
                        [] {
                            for (int kind = 0; kind < kElements * kWeapons; ++kind)
                                JSON::parseFile(formatText("skill_data_%d.json", skillId(kind)));
                            for (int id = 1; id <= kExtensions; ++id)
                                JSON::parseFile(formatText("skill_extend_data_%08d.json", id));
                        });
    const auto hasName = [](const SkillInfo& skill) { return !skill.name.empty(); };
    bench::require(std::ranges::count_if(cache.getCache(), hasName) == kSkills, "reading the skills");
}
BENCHMARK(skillRecords)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    return bench::runOnPhone(count, arguments);
}
