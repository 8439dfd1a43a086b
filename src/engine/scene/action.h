// What changes a node over time. An action is made, handed to a node, stepped once a frame, and gone when it
// is done.
//
// Start values are read when an action starts, not when it is made. The last step delivers exactly t = 1.
// Time left over at the end of one action is carried on to the next: one big step runs every instant action
// that it passes, in order. A duration of 0 is legal anywhere.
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
    // Reads the start values. Comes right before the first step.
    virtual void startWithTarget(Node* target);
    // Ends the link to the target.
    virtual void stop();
    // `seconds` since the last step.
    virtual void step(float seconds) = 0;
    // From 0 (begin) to exactly 1 (end).
    virtual void update(float t) {}
    // A call or removal in it is due and has to wait for a later step; what follows it waits too.
    virtual bool isWaiting() const { return false; }

    // The node that runs it: known from `runAction` on, null after the end.
    Node* getTarget() const { return target_; }
    int getTag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }

protected:
    // Changes with every start and stop: an action that calls out compares it to see whether it was ended or
    // restarted meanwhile.
    unsigned getRunId() const { return runId_; }

private:
    friend class ActionManager;
    bool listed_ = false, stepped_ = false;
    Node* target_ = nullptr;
    Action* next_ = nullptr;  // on the same node
    unsigned index_ = 0;      // in the order of all actions
    unsigned runId_ = 0;
    int tag_ = kNoTag;
};

// One that ends: instant actions have duration 0.
class FiniteAction : public Action {
public:
    float getDuration() const { return duration_; }
    void setDuration(float seconds) { duration_ = seconds; }
    // Brings it to a moment of its own time, the end included. What is made of actions drives its members
    // with it, so that long times keep their precision.
    virtual void reach(double seconds) { update(1); }

private:
    float duration_ = 0;
};

// Spread over its duration: subclasses set values in `update`.
class IntervalAction : public FiniteAction {
public:
    bool initWithDuration(float seconds);
    // Seconds since the start.
    float getElapsed() const { return static_cast<float>(elapsed_); }
    double getExactElapsed() const { return elapsed_; }
    bool isDone() const override { return elapsed_ >= getDuration() && !isWaiting(); }
    void startWithTarget(Node* target) override;
    void step(float seconds) override;
    void reach(double seconds) override;

protected:
    // Counts on and returns the seconds since the start. The first step after a start counts 0.
    double advance(float seconds) {
        if (!first_) return elapsed_ += seconds;
        first_ = false;
        return elapsed_;
    }
    void setElapsed(double seconds) { elapsed_ = seconds; }
    // 0 to exactly 1.
    float progressAt(double seconds) const {
        return seconds >= getDuration() ? 1 : static_cast<float>(seconds / getDuration());
    }

private:
    bool first_ = true;
    double elapsed_ = 0;
};

// Done in one step.
class InstantAction : public FiniteAction {
public:
    void step(float seconds) override { update(1); }
    void update(float t) override = 0;
};

}  // namespace engine
