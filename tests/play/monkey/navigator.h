// What the monkey remembers, so that it gets around: how often it has tried each kind of control, and which
// one led from where to where. Now and then it sets out for a scene that it hardly knows.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "dice.h"
#include "observation.h"

namespace monkey {

class Navigator {
public:
    explicit Navigator(Dice& dice) : dice_(dice) {}

    // Once for each step.
    void recordStep(const std::string& scene);

    // From here to the end of its errand.
    bool knowsTheWay() const;
    // Null when none shows.
    const Control* onTheWay(const Observation& observation);

    // Of a glance with controls.
    const Control& leastTried(const Observation& observation);
    const Control& any(const Observation& observation);

private:
    const Control& take(const Control& control);
    void chooseErrand();
    std::vector<const Control*> towardsErrand(const Observation& observation);
    // From each scene that has a known way to the errand's.
    std::map<std::string, int> distances() const;

    Dice& dice_;
    std::map<std::string, int> tries_, stepsIn_;
    std::map<std::string, std::map<std::string, std::string>> ways_;  // scene, kind of control, next scene
    std::string scene_, lastTaken_, errand_;
    int stepsToNextErrand_ = 0;
};

}  // namespace monkey
