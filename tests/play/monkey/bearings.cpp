#include "bearings.h"

#include <cmath>
#include <utility>
#include <vector>

namespace monkey {

namespace {

constexpr int kStepsForErrand = 30, kStepsAtItsEnd = 20;
constexpr double kVeiledLure = 0.3, kNoLure = 1e-9;

double rarity(int times) {
    return std::pow(1 + times, -2);
}

// A table's many cells lure no more than a single button.
template <class Lure>
const Control& choose(Dice& dice, const Glance& glance, Lure lureOf) {
    std::map<std::string, int> alike;
    for (const Control& control : glance.controls) ++alike[control.kind];
    return dice.oneOf(glance.controls, [&](const Control& one) { return lureOf(one) / alike[one.kind]; });
}

}  // namespace

void Bearings::arriveAt(const std::string& scene) {
    ++stepsIn_[scene];
    if (scene != scene_) {
        if (!lastTaken_.empty()) ways_[scene_][std::exchange(lastTaken_, "")] = scene;
        scene_ = scene;
    }
    if (scene == errand_) {
        errand_.clear();
        stepsToNextErrand_ = kStepsAtItsEnd;
    }
    if (--stepsToNextErrand_ <= 0) chooseErrand();
}

void Bearings::chooseErrand() {
    const std::vector<std::pair<std::string, int>> known(stepsIn_.begin(), stepsIn_.end());
    errand_ =
        dice_.oneOf(known, [](const auto& scene) { return rarity(scene.second + kStepsAtItsEnd); }).first;
    stepsToNextErrand_ = kStepsForErrand;
}

std::map<std::string, int> Bearings::distances() const {
    std::map<std::string, int> found{{errand_, 0}};
    for (int distance = 0; distance < std::ssize(found); ++distance)
        for (const auto& [from, ways] : ways_)
            for (const auto& [kind, to] : ways)
                if (found.contains(to) && found[to] == distance) found.emplace(from, distance + 1);
    return found;
}

const Control* Bearings::onTheWay(const Glance& glance) {
    const std::map<std::string, int> distance = distances();
    if (errand_.empty() || !distance.contains(scene_)) return nullptr;
    const auto& ways = ways_[scene_];
    std::vector<const Control*> nearer;
    for (const Control& control : glance.controls) {
        const auto way = ways.find(control.kind);
        if (!control.isVeiled && way != ways.end() && distance.contains(way->second) &&
            distance.at(way->second) < distance.at(scene_))
            nearer.push_back(&control);
    }
    return nearer.empty() ? nullptr : &take(*dice_.oneOf(nearer));
}

const Control& Bearings::leastTried(const Glance& glance) {
    return take(choose(dice_, glance, [&](const Control& one) {
        return one.isVeiled ? kNoLure : rarity(tries_[one.kind]);
    }));
}

const Control& Bearings::any(const Glance& glance) {
    return take(choose(dice_, glance, [](const Control& one) { return one.isVeiled ? kVeiledLure : 1; }));
}

const Control& Bearings::take(const Control& control) {
    if (!control.isVeiled) ++tries_[lastTaken_ = control.kind];
    return control;
}

}  // namespace monkey
