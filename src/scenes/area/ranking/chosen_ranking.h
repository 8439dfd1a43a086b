// Which ranking the area map asks for. RankingCurrentMeshScene derives from it and clears it when it goes.
#pragma once

#include <cstdint>

struct ChosenRanking {
    enum State { kIntermesh = 0, kPersonal = 1 };

    static inline std::uint64_t mMeshId = 0;  // 0 is none
    static inline State mState = kIntermesh;  // the tab that opens
};
