#include "navigator.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "play/home.h"

namespace monkey {

namespace {

constexpr int kMaxStepsToTarget = 30, kStepsAtTarget = 20;
constexpr double kCoveredWeight = 0.3, kMinWeight = 1e-9;

// The controls that lead into a battle, last one first, each given by a part of its `kind`. The monkey would
// hardly find the complete sequence by chance.
constexpr char kBattle[] = "BattleScene", kToQuests[] = "cmn_footer_icon_quest";
constexpr std::string_view kWayToBattle[] = {"cmn_btn_yes",   "cmn_btn_battlestart", "cmn_btn_select",
                                             "qst_friend_bg", "qst_btn_quest_bg",    "qst_btn_stage_bg",
                                             "StageListItem", "qst_btn_single",      kToQuests};
constexpr double kBattleShare = 0.2;  // share of targets that are battles

std::vector<const Control*> controlsTowardsBattle(const Observation& observation) {
    const bool isChoosingQuest =
        observation.scene().starts_with("Quest") || observation.scene().starts_with("SingleSupporter");
    std::vector<const Control*> found;
    for (const std::string_view part : kWayToBattle) {
        if (part == kToQuests && isChoosingQuest) break;
        for (const Control& control : observation.controls)
            if (!control.isCovered && control.kind.find(part) != part.npos) found.push_back(&control);
        if (!found.empty()) break;
    }
    return found;
}

// Scenes that no tap leads to, or in which there is nothing to do.
constexpr std::string_view kScenesNeverTargeted[] = {
    "StartScene",      "GpsStandbyScene", "RedirectScene",    "MyPageScene",     "ResourceDownloadScene",
    "AccountBanScene", "UpgradeScene",    "MaintenanceScene", "BattleDeckScene", "QuestStartScene"};

double rarity(int times) {
    return std::pow(1 + times, -2);
}

// Chooses a control at random, weighted by `weightOf`. Controls of the same kind share their weight, so that
// a table with many cells isn't chosen more often than a single button.
template <class Weigh>
const Control& choose(Dice& dice, const Observation& observation, Weigh weightOf) {
    std::map<std::string, int> alike;
    for (const Control& control : observation.controls) ++alike[control.kind];
    return dice.oneOf(observation.controls,
                      [&](const Control& one) { return weightOf(one) / alike[one.kind]; });
}

}  // namespace

void Navigator::recordStep(const std::string& scene) {
    ++stepsIn_[scene];
    if (scene != scene_) {
        if (!lastTaken_.empty()) ways_[scene_][std::exchange(lastTaken_, "")] = scene;
        scene_ = scene;
    }
    if (scene == target_) {
        target_.clear();
        stepsToNextTarget_ = kStepsAtTarget;
    }
    if (scene == kBattle) stepsToNextTarget_ = kStepsAtTarget;
    if (--stepsToNextTarget_ <= 0) chooseTarget();
}

void Navigator::chooseTarget() {
    std::vector<std::pair<std::string, int>> known{{scene_, stepsIn_[scene_]}};
    for (const auto& scene : stepsIn_)
        if (std::ranges::count(kScenesNeverTargeted, scene.first) == 0) known.push_back(scene);
    target_ =
        dice_.oneOf(known, [](const auto& scene) { return rarity(scene.second + kStepsAtTarget); }).first;
    if (dice_.hits(kBattleShare)) target_ = kBattle;
    stepsToNextTarget_ = kMaxStepsToTarget;
}

std::map<std::string, int> Navigator::distances() const {
    std::map<std::string, int> found{{target_, 0}};
    for (int distance = 0; distance < std::ssize(found); ++distance)
        for (const auto& [from, ways] : ways_)
            for (const auto& [kind, to] : ways)
                if (found.contains(to) && found[to] == distance) found.emplace(from, distance + 1);
    return found;
}

bool Navigator::knowsPathToTarget() const {
    if (target_ == kBattle) return stepsIn_.contains(play::kHomeScene);
    return !target_.empty() && distances().contains(scene_);
}

std::vector<const Control*> Navigator::controlsTowardsTarget(const Observation& observation) {
    const std::map<std::string, int> distance = distances();
    const auto& ways = ways_[scene_];
    std::vector<const Control*> nearer;
    for (const Control& control : observation.controls) {
        const auto way = ways.find(control.kind);
        if (!control.isCovered && way != ways.end() && distance.contains(way->second) &&
            distance.at(way->second) < distance.at(scene_))
            nearer.push_back(&control);
    }
    return nearer;
}

const Control* Navigator::controlTowardsTarget(const Observation& observation) {
    const auto nearer =
        target_ == kBattle ? controlsTowardsBattle(observation) : controlsTowardsTarget(observation);
    return nearer.empty() ? nullptr : &take(*dice_.oneOf(nearer));
}

const Control& Navigator::leastTried(const Observation& observation) {
    return take(choose(dice_, observation, [&](const Control& one) {
        return one.isCovered ? kMinWeight : rarity(tries_[one.kind]);
    }));
}

const Control& Navigator::any(const Observation& observation) {
    return take(
        choose(dice_, observation, [](const Control& one) { return one.isCovered ? kCoveredWeight : 1; }));
}

const Control& Navigator::take(const Control& control) {
    if (!control.isCovered) ++tries_[lastTaken_ = control.kind];
    return control;
}

}  // namespace monkey
