// A failure pauses the queue until its scene has decided what to do. A scene that is covered or gone decides
// nothing, and the one that shows would wait for ever: then the queue goes on without it. GL thread.
#pragma once

#include "engine/scene/layer.h"

class QueuePauseGuard : public engine::Object {
public:
    // In the place of an earlier hold: the queue has one pause, which belongs to the newest failure.
    static void begin(const engine::Layer* scene);
    // The scene has decided.
    static void end();

private:
    static QueuePauseGuard* shared();
    void update(float) override;

    engine::Layer::Serial scene_{};
};
