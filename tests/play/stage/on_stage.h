// A setup for tests that start on the first page of the stage: Player player(onStage());
#pragma once

#include "play/scenes.h"
#include "play/stage/stage.h"

namespace play {

inline Setup onStage(Setup setup = {}) {
    return startingAt<stage::Stage>(std::move(setup));
}

}  // namespace play
