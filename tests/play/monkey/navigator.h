// The monkey's navigation. It remembers how often each kind of control has been tried, and which scene each
// control opens. From time to time, it chooses a target: a rarely visited scene to go to.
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

    // Call this after each step, with the current scene.
    void recordStep(const std::string& scene);

    // True if a path from the current scene to the target scene is known.
    bool knowsPathToTarget() const;
    // Returns a control that leads closer to the target scene, or null if none is visible.
    const Control* controlTowardsTarget(const Observation& observation);

    // `leastTried` and `any` may only be called if at least one control is visible.
    const Control& leastTried(const Observation& observation);
    const Control& any(const Observation& observation);

private:
    const Control& take(const Control& control);
    void chooseTarget();
    std::vector<const Control*> controlsTowardsTarget(const Observation& observation);
    // Returns the number of taps to the target scene, for each scene with a known path.
    std::map<std::string, int> distances() const;

    Dice& dice_;
    std::map<std::string, int> tries_, stepsIn_;
    // Maps a scene and a kind of control in it to the scene that the control opens.
    std::map<std::string, std::map<std::string, std::string>> ways_;
    std::string scene_, lastTaken_, target_;
    int stepsToNextTarget_ = 0;
};

}  // namespace monkey
