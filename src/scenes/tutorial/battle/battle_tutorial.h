// Where the tutorial battle's script stands. The record lives from the registration to the battle's end.
#pragma once

#include <memory>

class BattleTutorial {
public:
    // Null while there is no tutorial battle.
    static std::unique_ptr<BattleTutorial> spInstace;

    // The one that there is, or a new one.
    static BattleTutorial* sCreateInstance() {
        if (!spInstace) spInstace = std::make_unique<BattleTutorial>();
        return spInstace.get();
    }

    int mStep = 0;           // each round names its own
    int mLeaderElement = 0;  // as it was chosen at the registration
};

inline std::unique_ptr<BattleTutorial> BattleTutorial::spInstace;
