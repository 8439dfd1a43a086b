// The player's progress in the tutorial battle. This object exists from the registration until the end of the
// battle.
#pragma once

#include <memory>

class BattleTutorial {
public:
    // Null while there is no tutorial battle.
    static std::unique_ptr<BattleTutorial> spInstace;

    static BattleTutorial* sCreateInstance() {
        if (!spInstace) spInstace = std::make_unique<BattleTutorial>();
        return spInstace.get();
    }

    int mStep = 0;           // a value of the current round's `Step` enum
    int mLeaderElement = 0;  // element of the leader chosen at registration
};

inline std::unique_ptr<BattleTutorial> BattleTutorial::spInstace;
