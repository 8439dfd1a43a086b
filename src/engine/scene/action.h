// What changes a node over time. An action is made, handed to a node, stepped once a frame, and gone when it is done.
//
// Start values are read when an action starts, not when it is made. The last step delivers exactly t = 1. Time left over
// at the end of one action is carried on to the next: one big step runs every instant action that it passes, in order.
// A duration of 0 is legal anywhere.
#pragma once

#include "engine/base/object.h"

namespace engine {

class Node;

class Action : public Object {
public:
    static constexpr int kNoTag = -1;

    // A fresh one with the same parameters, owned by the frame. Repeats and eases copy what they wrap.
    Action* copy() const override = 0;
    virtual bool isDone() const { return true; }
    // Reads the start values.
    virtual void startWithTarget(Node* target);
    // Ends the link to the target.
    virtual void stop() { target_ = nullptr; }
    // `seconds` since the last step.
    virtual void step(float seconds) = 0;
    // From 0 (begin) to exactly 1 (end).
    virtual void update(float t) {}

    // Null before the start and after the end.
    Node* getTarget() const { return target_; }
    // The one it was started on, also after the end.
    Node* getOriginalTarget() const { return originalTarget_; }
    int getTag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }

private:
    Node* target_ = nullptr;
    Node* originalTarget_ = nullptr;
    int tag_ = kNoTag;
};

// One that ends: instant actions have duration 0.
class FiniteAction : public Action {
public:
    float getDuration() const { return duration_; }
    void setDuration(float seconds) { duration_ = seconds; }

private:
    float duration_ = 0;
};

// Spread over its duration: subclasses set values in `update`.
class IntervalAction : public FiniteAction {
public:
    virtual bool initWithDuration(float seconds);
    // Seconds since the start.
    float getElapsed() const { return elapsed_; }
    bool isDone() const override { return elapsed_ >= getDuration(); }
    void startWithTarget(Node* target) override;
    void step(float seconds) override;

protected:
    // The first step after a start counts 0 seconds.
    bool isFirstStep() const { return first_; }

private:
    float elapsed_ = 0;
    bool first_ = true;
};

// Done in one step.
class InstantAction : public FiniteAction {
public:
    void step(float seconds) override { update(1); }
    void update(float t) override = 0;
};

}  // namespace engine
