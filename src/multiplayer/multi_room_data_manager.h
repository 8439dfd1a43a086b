// The room in which the player is, and the parameters of its session.
#pragma once

#include "framework/core/platform/not_built_yet.h"

class MultiRoomDataManager {
public:
    static MultiRoomDataManager* getInstance() {
        static MultiRoomDataManager instance;
        return &instance;
    }

    void initialize() { NOT_BUILT_YET("the data of a multiplayer room"); }
};
