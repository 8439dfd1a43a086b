// In a room, pulses a unit's portrait in the footer while it is that unit's turn. Add the notice as a child
// of the portrait. Removing it restores the portrait.
#pragma once

#include "engine/scene/node.h"

class BattleTurnNotice : public engine::Node {
public:
    static BattleTurnNotice* create();

    // Moves the portrait's button in front of its neighbours. Call this after adding the notice to the
    // portrait.
    void setZOrderUp();
    void update(float seconds) override;
    void exit() override;

private:
    enum class Phase { Growing, Shrinking };

    void reset();
    // Returns the button that contains the portrait, or null if there is none.
    engine::Node* holder() const;

    Phase mPhase = Phase::Growing;
    float mScale = 1;
    int mSavedZOrder = 0;
};
