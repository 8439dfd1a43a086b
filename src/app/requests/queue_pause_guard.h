// A guard that resumes the request queue if the scene responsible for a failure is covered or destroyed. A
// failure pauses the queue until its scene has handled it, so without this guard, the visible scene could
// wait forever. Use this class on the GL thread only.
#pragma once

#include "engine/scene/layer.h"

class QueuePauseGuard : public engine::Object {
public:
    // Call this when a failure has paused the queue. Each call replaces the previous one, because only the
    // latest failure keeps the queue paused.
    static void begin(const engine::Layer* scene);
    // Call this when the scene has handled the failure.
    static void end();

private:
    static QueuePauseGuard* shared();
    void update(float) override;

    engine::Layer::Serial scene_{};
};
