#include "progress_monitor.h"

#include <algorithm>
#include <span>

#include "play/home.h"

namespace monkey {

namespace {

// The run fails after this many moves without reaching the home screen or a turn in a battle. This also
// catches a loop between the title and an error, where the scene keeps changing but the game is stuck.
constexpr int kMaxAbsence = 2500;

constexpr std::size_t kStretches = 6;
struct GrowthLimit {
    std::size_t minStretchLength;  // number of visits to the home screen
    std::size_t allowedGrowth;     // allowed growth from one stretch to the next
};
// The byte count includes cached textures, which keep accumulating for a long time. It therefore needs longer
// stretches.
constexpr GrowthLimit kWithObjects{2, 40}, kWithBytes{12, 2 << 20};

std::vector<std::size_t> minimumOfEachStretch(std::span<const std::size_t> sizes) {
    const std::size_t length = sizes.size() / kStretches;
    std::vector<std::size_t> least;
    for (std::size_t stretch = 0; length > 0 && stretch < kStretches; ++stretch)
        least.push_back(std::ranges::min(sizes.subspan(stretch * length, length)));
    return least;
}

// Returns true if the sizes keep growing like a leak. Caches grow too, but ever more slowly. To rule them
// out, the first stretch is ignored, and each later increase must be at least half of the first one.
bool onlyGrows(std::span<const std::size_t> sizes, GrowthLimit limit) {
    if (sizes.size() < kStretches * limit.minStretchLength) return false;
    const std::vector<std::size_t> least = minimumOfEachStretch(sizes);
    if (least[2] < least[1]) return false;
    const std::size_t rise = std::max(limit.allowedGrowth, (least[2] - least[1]) / 2);
    for (std::size_t stretch = 2; stretch < kStretches; ++stretch)
        if (least[stretch] < least[stretch - 1] + rise) return false;
    return true;
}

}  // namespace

std::string ProgressMonitor::judge(const Observation& observation) {
    bool comesHome = false;
    for (const std::string& scene : observation.scenes) {
        if (scene == scene_) continue;
        ++visits_[scene_ = scene];
        movesInPlace_ = 0;
        comesHome = scene == play::kHomeScene;
    }
    if (!observation.board.empty() && std::exchange(board_, observation.board) != observation.board)
        movesInPlace_ = 0;
    if (comesHome || !observation.board.empty()) movesAwayFromHome_ = 0;

    if (++movesInPlace_ > kMaxMovesInPlace) return "The game is stuck in " + scene_;
    if (++movesAwayFromHome_ > kMaxAbsence) return "The home screen can't be reached";
    return comesHome && !observation.facts.hasEnded ? judgeSizes(observation.facts) : "";
}

std::string ProgressMonitor::judgeSizes(const Observation::Facts& facts) {
    objects_.push_back(facts.objects);
    bytes_.push_back(facts.bytes);
    const bool grows = onlyGrows(objects_, kWithObjects) || onlyGrows(bytes_, kWithBytes);
    return grows ? "The memory usage keeps growing. " + sizes() : "";
}

std::string ProgressMonitor::sizes() const {
    return "At home: " + testing::PrintToString(minimumOfEachStretch(objects_)) + " objects, " +
           testing::PrintToString(minimumOfEachStretch(bytes_)) + " bytes";
}

}  // namespace monkey
