// In a room, the face in the footer pulses while its unit has the turn. The notice is a child of that face;
// when it is removed, the face is as it was.
#pragma once

#include "engine/scene/node.h"

class BattleTurnNotice : public engine::Node {
public:
    static BattleTurnNotice* create();

    // Once it has its face: lifts the face's button over its neighbours.
    void setZOrderUp();
    void update(float seconds) override;
    void exit() override;

private:
    enum class Phase { Growing, Shrinking };

    void reset();
    // Null unless it hangs in a face, and that in a button.
    engine::Node* holder() const;

    Phase mPhase = Phase::Growing;
    float mScale = 1;
    int mSavedZOrder = 0;
};
