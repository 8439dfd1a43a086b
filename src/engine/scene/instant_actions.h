// What happens at once when its turn comes: placing, showing, hiding, removing, calling.
#pragma once

#include "engine/base/callback.h"
#include "engine/base/geometry.h"
#include "engine/scene/action.h"

namespace engine {

class Place : public InstantAction {
public:
    static Place* create(const Point& position);
    Action* copy() const override;
    void update(float t) override;

private:
    Point position_;
};

class Show : public InstantAction {
public:
    static Show* create();
    Action* copy() const override;
    void update(float t) override;
};

class Hide : public InstantAction {
public:
    static Hide* create();
    Action* copy() const override;
    void update(float t) override;
};

// One that runs code of others. It waits while the action manager allows no calls.
class CallingAction : public InstantAction {
public:
    void update(float t) final;
    bool isWaiting() const final { return isWaiting_; }
    bool isDone() const final { return !isWaiting_; }

protected:
    virtual void call() = 0;

private:
    bool isWaiting_ = false;
};

class RemoveSelf : public CallingAction {
public:
    static RemoveSelf* create();
    Action* copy() const override;

private:
    void call() override;
};

// Calls once, on the frame its time is reached. Holds the callback's target until then.
class Call : public CallingAction {
public:
    static Call* create(Callback<void()> function);
    static Call* create(Callback<void(Node*)> function);  // the node that runs it
    static Call* create(Callback<void(Node*, void*)> function, void* data);
    static Call* create(Callback<void(Object*)> function, Object* object);  // keeps the object too
    Action* copy() const override;

private:
    void call() override;

    Callback<void()> plain_;
    Callback<void(Node*)> withNode_;
    Callback<void(Node*, void*)> withData_;
    Callback<void(Object*)> withObject_;
    void* data_ = nullptr;
    Ref<Object> object_, retainedTarget_;
};

}  // namespace engine
