// Actions made of actions: one after the other, together, repeated, eased.
#pragma once

#include <initializer_list>
#include <vector>

#include "engine/scene/action.h"

namespace engine {

// Steps by seconds rather than by parts of the whole, which would lose the precision of long times.
class ComposedAction : public IntervalAction {
public:
    void step(float seconds) override { reach(advance(seconds)); }
    void reach(double seconds) override = 0;
};

// One after the other; null entries are left out. A step may act on another node than the one that runs the
// sequence when it is wrapped in a Targeted.
class Sequence : public ComposedAction {
public:
    static Sequence* create(const std::vector<FiniteAction*>& actions);
    static Sequence* create(std::initializer_list<FiniteAction*> actions) {
        return create(std::vector<FiniteAction*>(actions));
    }
    Action* copy() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void reach(double seconds) override;
    void update(float t) override;
    bool callsAtOnce() const override;

private:
    std::vector<Ref<FiniteAction>> actions_;
    std::vector<double> ends_;  // seconds from the start
    std::size_t current_ = 0;
    bool begun_ = false;  // the current one
};

// All start at once; ends with the longest.
class Together : public ComposedAction {
public:
    static Together* create(const std::vector<FiniteAction*>& actions);
    static Together* create(std::initializer_list<FiniteAction*> actions) {
        return create(std::vector<FiniteAction*>(actions));
    }
    Action* copy() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void reach(double seconds) override;
    void update(float t) override;
    bool callsAtOnce() const override;

private:
    void finish(std::size_t index);
    std::vector<Ref<FiniteAction>> actions_;
    std::vector<bool> done_;
};

// Any count up to 2147483647.
class Repeat : public ComposedAction {
public:
    static Repeat* create(FiniteAction* action, unsigned times);
    Action* copy() const override;
    bool isDone() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void reach(double seconds) override;
    void update(float t) override;
    bool callsAtOnce() const override { return action_->callsAtOnce(); }

private:
    Ref<FiniteAction> action_;
    unsigned times_ = 1, rounds_ = 0;
};

// The inner action can be read, restarted and stepped by hand, to bring several repeats into one beat. Its
// own duration has no end, so what follows it in a sequence never comes.
class RepeatForever : public IntervalAction {
public:
    static RepeatForever* create(IntervalAction* action);
    IntervalAction* getInnerAction() const { return action_.get(); }
    Action* copy() const override;
    bool isDone() const override { return false; }
    void startWithTarget(Node* target) override;
    void stop() override;
    void step(float seconds) override;
    void reach(double seconds) override;
    bool callsAtOnce() const override { return action_->callsAtOnce(); }

private:
    Ref<IntervalAction> action_;
};

// Runs the action on another node, which it keeps.
class Targeted : public ComposedAction {
public:
    static Targeted* create(Node* target, FiniteAction* action);
    Targeted();
    ~Targeted() override;
    Action* copy() const override;
    void startWithTarget(Node* target) override;
    void stop() override;
    void reach(double seconds) override;
    void update(float t) override;
    bool callsAtOnce() const override { return action_->callsAtOnce(); }

private:
    Ref<Node> forced_;
    Ref<FiniteAction> action_;
};

// Bends the time of the inner action.
class Ease : public IntervalAction {
public:
    IntervalAction* getInnerAction() const { return action_.get(); }
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float t) override { action_->update(t >= 1 ? 1 : t <= 0 ? 0 : bend(t)); }
    bool callsAtOnce() const override { return action_->callsAtOnce(); }

protected:
    virtual float bend(float t) const = 0;  // for 0 < t < 1
    bool initWithAction(IntervalAction* action);
    Ref<IntervalAction> action_;
};

// t^rate
class EaseIn : public Ease {
public:
    static EaseIn* create(IntervalAction* action, float rate);
    Action* copy() const override;

protected:
    float bend(float t) const override;
    float rate_ = 1;
};
// t^(1 / rate): a rate of 50 arrives almost at once, one below 1 starts slowly.
class EaseOut : public Ease {
public:
    static EaseOut* create(IntervalAction* action, float rate);
    Action* copy() const override;

protected:
    float bend(float t) const override;
    float rate_ = 1;
};
class EaseExponentialIn : public Ease {
public:
    static EaseExponentialIn* create(IntervalAction* action);
    Action* copy() const override;

protected:
    float bend(float t) const override;
};
class EaseExponentialOut : public Ease {
public:
    static EaseExponentialOut* create(IntervalAction* action);
    Action* copy() const override;

protected:
    float bend(float t) const override;
};
class EaseExponentialInOut : public Ease {
public:
    static EaseExponentialInOut* create(IntervalAction* action);
    Action* copy() const override;

protected:
    float bend(float t) const override;
};
// Swings around the end with the given period.
class EaseElasticOut : public Ease {
public:
    static EaseElasticOut* create(IntervalAction* action, float period = 0.3f);
    Action* copy() const override;

protected:
    float bend(float t) const override;
    float period_ = 0.3f;
};
// A little beyond the start, the end, or both.
class EaseBackIn : public Ease {
public:
    static EaseBackIn* create(IntervalAction* action);
    Action* copy() const override;

protected:
    float bend(float t) const override;
};
class EaseBackOut : public Ease {
public:
    static EaseBackOut* create(IntervalAction* action);
    Action* copy() const override;

protected:
    float bend(float t) const override;
};
class EaseBackInOut : public Ease {
public:
    static EaseBackInOut* create(IntervalAction* action);
    Action* copy() const override;

protected:
    float bend(float t) const override;
};

}  // namespace engine
