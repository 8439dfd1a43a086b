// The small pieces that all views of a ranking repeat. The caller places what they give.
#pragma once

#include "app/widgets/label.h"

class RankingUtility {
public:
    RankingUtility() = delete;

    // A guild's rank in a mesh, in words; "-" for none.
    static ZQLabelTTF* createMeshPrizeName(int rank, float fontSize);
};
