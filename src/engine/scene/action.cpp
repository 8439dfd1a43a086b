#include "engine/scene/action.h"

#include "engine/scene/node.h"

namespace engine {

void Action::startWithTarget(Node* target) {
    target_ = target;
    ++runId_;
}

void Action::stop() {
    target_ = nullptr;
    ++runId_;
}

bool IntervalAction::initWithDuration(float seconds) {
    setDuration(seconds > 0 ? seconds : 0);
    return true;
}

void IntervalAction::startWithTarget(Node* target) {
    FiniteAction::startWithTarget(target);
    elapsed_ = 0;
    first_ = true;
}

void IntervalAction::step(float seconds) {
    update(progressAt(advance(seconds)));
}

void IntervalAction::reach(double seconds) {
    elapsed_ = seconds;
    update(progressAt(seconds));
}

}  // namespace engine
