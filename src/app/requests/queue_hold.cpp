#include "app/requests/queue_hold.h"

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

QueueHold* QueueHold::shared() {
    static QueueHold* const hold = new QueueHold;  // outlives the scheduler, which may hold it
    return hold;
}

void QueueHold::begin(const Layer* scene) {
    shared()->scene_ = scene->getSerial();
    Scheduler::shared().scheduleUpdate(shared());
}

void QueueHold::end() {
    Scheduler::shared().unscheduleUpdate(shared());
}

void QueueHold::update(float) {
    if (isOnTop(Layer::withSerial(scene_))) return;
    end();
    HttpExecution::threadContinue();
}
