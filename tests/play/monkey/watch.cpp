#include "watch.h"

#include <algorithm>
#include <span>

#include "play/home.h"

namespace monkey {

namespace {

// Moves outside of battles. A circle of title, error and title changes its scene and is no way on.
constexpr int kLongestAbsence = 2500;

constexpr std::size_t kStretches = 6;
struct Patience {
    std::size_t shortestStretch;  // homecomings
    std::size_t toSpare;          // from one stretch to the next
};
// The bytes hold the cached textures, which come in for a long time.
constexpr Patience kWithObjects{2, 40}, kWithBytes{12, 2 << 20};

std::vector<std::size_t> leastOfEachStretch(std::span<const std::size_t> sizes) {
    const std::size_t length = sizes.size() / kStretches;
    std::vector<std::size_t> least;
    for (std::size_t stretch = 0; length > 0 && stretch < kStretches; ++stretch)
        least.push_back(std::ranges::min(sizes.subspan(stretch * length, length)));
    return least;
}

// Caches fill, too, but ever more slowly: the first stretch is theirs, and after it no rise may be less than
// half of the first.
bool onlyGrows(std::span<const std::size_t> sizes, Patience patience) {
    if (sizes.size() < kStretches * patience.shortestStretch) return false;
    const std::vector<std::size_t> least = leastOfEachStretch(sizes);
    if (least[2] < least[1]) return false;
    const std::size_t rise = std::max(patience.toSpare, (least[2] - least[1]) / 2);
    for (std::size_t stretch = 2; stretch < kStretches; ++stretch)
        if (least[stretch] < least[stretch - 1] + rise) return false;
    return true;
}

}  // namespace

std::string Watch::judge(const Glance& glance) {
    bool comesHome = false;
    for (const std::string& scene : glance.scenes) {
        if (scene == scene_) continue;
        ++visits_[scene_ = scene];
        stay_ = 0;
        comesHome = scene == play::kHomeScene;
    }
    if (!glance.board.empty() && std::exchange(board_, glance.board) != glance.board) stay_ = 0;
    if (comesHome || !glance.board.empty()) awayFromHome_ = 0;

    if (++stay_ > kLongestStay) return "There is no way on from " + scene_;
    if (++awayFromHome_ > kLongestAbsence) return "There is no way home";
    return comesHome && !glance.facts.hasEnded ? judgeSizes(glance.facts) : "";
}

std::string Watch::judgeSizes(const Glance::Facts& facts) {
    objects_.push_back(facts.objects);
    bytes_.push_back(facts.bytes);
    const bool grows = onlyGrows(objects_, kWithObjects) || onlyGrows(bytes_, kWithBytes);
    return grows ? "The game only grows. " + sizes() : "";
}

std::string Watch::sizes() const {
    return "At home: " + testing::PrintToString(leastOfEachStretch(objects_)) + " objects, " +
           testing::PrintToString(leastOfEachStretch(bytes_)) + " bytes";
}

}  // namespace monkey
