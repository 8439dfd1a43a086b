// The band under the header at home, through which the lines of MypageActivity pass without end: each comes
// in from the right, rests, and leaves to the left.
#pragma once

#include "engine/scene/node.h"

class ZQLabelTTF;

class MypageTicker {
public:
    // Adds the empty band. The scene owns this.
    void addTo(engine::Node* scene);
    // The present line, and after it the others; without any, a text that says so stands still.
    void showActivity();

private:
    void nextActivity();

    ZQLabelTTF* label_ = nullptr;  // the scene's child
    int index_ = 0;
};
