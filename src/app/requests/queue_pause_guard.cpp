#include "app/requests/queue_pause_guard.h"

#include "client/http/http_execution.h"
#include "engine/scene/director.h"
#include "engine/scene/scheduler.h"

using namespace engine;

namespace {

bool isOnTop(const Node* node) {
    while (node && node->getParent()) node = node->getParent();
    return node && node == Director::shared().getNextScene();
}

}  // namespace

QueuePauseGuard* QueuePauseGuard::shared() {
    static QueuePauseGuard* const hold = new QueuePauseGuard;  // never destroyed: the scheduler may retain it
    return hold;
}

void QueuePauseGuard::begin(const Layer* scene) {
    shared()->scene_ = scene->getSerial();
    Scheduler::shared().scheduleUpdate(shared());
}

void QueuePauseGuard::end() {
    Scheduler::shared().unscheduleUpdate(shared());
}

void QueuePauseGuard::update(float) {
    if (isOnTop(Layer::withSerial(scene_))) return;
    end();
    HttpExecution::threadContinue();
}
