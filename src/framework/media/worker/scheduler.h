// Runs workers one after another, one step a frame, on the GL thread: fades, loaders, waits for peers;
// whatever spans many frames and must not block one. Start a sequence and drop the pointer: it lives until
// its end.
//
//     start:        startedScheduler, worker A's start, startedWorker(A)
//     each frame:   A's update, A's isDone
//     A is done:    A's end, endedWorker(A), A deleted, and in the same frame B's start, startedWorker(B)
//     last is done: its end, endedWorker, endedScheduler
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/object.h"
#include "framework/media/worker/listeners.h"

namespace tamselApp::util {

class QXScheduler;

// By the clock that frames follow: setting the phone's time neither ends nor stretches a wait.
std::int64_t nowInMilliseconds();

class IQXScheduleWorker {
public:
    virtual ~IQXScheduleWorker() = default;
    virtual void start(QXScheduler* scheduler) = 0;
    // Once a frame, the first time in the frame after `start`; `dt` in seconds.
    virtual void update(QXScheduler* scheduler, float dt) = 0;
    // True: end me at once. False: I finish by myself and tell it through `isDone`.
    virtual bool requestCancel(QXScheduler* scheduler) = 0;
    // The last call that a worker gets; it is deleted afterwards.
    virtual void end(QXScheduler* scheduler) = 0;
    // Asked right after each `update`.
    virtual bool isDone(QXScheduler* scheduler) = 0;
};

class IQXScheduleEventListener : public ListenerBase<IQXScheduleEventListener> {
public:
    virtual ~IQXScheduleEventListener() = default;
    virtual void startedScheduler(QXScheduler* scheduler) {}
    virtual void startedWorker(QXScheduler* scheduler, IQXScheduleWorker* worker) {}
    virtual void endedWorker(QXScheduler* scheduler, IQXScheduleWorker* worker) {}
    // Who keeps the sequencer's pointer without a Ref forgets it here.
    virtual void endedScheduler(QXScheduler* scheduler) {}
};

class QXScheduler : public engine::Object {
public:
    static constexpr const char* DEFAULT_TAG = "tamselApp::util::QXSchedler";

    // The running sequence, or null when there is nothing to run. Workers are made with `new` and handed
    // over.
    static QXScheduler* start(IQXScheduleWorker* worker, IQXScheduleEventListener* listener);
    static QXScheduler* start(IQXScheduleWorker* worker, IQXScheduleEventListener* listener,
                              const std::string& tag, void* user);
    static QXScheduler* start(const std::vector<IQXScheduleWorker*>& workers,
                              IQXScheduleEventListener* listener);
    static QXScheduler* start(const std::vector<IQXScheduleWorker*>& workers,
                              IQXScheduleEventListener* listener, const std::string& tag, void* user);

    QXScheduler(IQXScheduleEventListener* listener, const std::string& tag, void* user);
    ~QXScheduler() override;

    // The steps of `start`.
    bool initialize(IQXScheduleWorker* worker);
    bool initialize(const std::vector<IQXScheduleWorker*>& workers);
    bool startWorker();

    void startSchedule();
    void stopSchedule();
    // Queued workers never start after it.
    void cancel();
    // Ends the current worker; the sequence goes on in the next frame.
    void stopWorker();
    // Deletes all workers without `end` and without events.
    void finalize();

    void registerEventListner(IQXScheduleEventListener* listener) { listeners_.add(listener); }
    void unregisterEventListner(IQXScheduleEventListener* listener) { listeners_.remove(listener); }

    IQXScheduleWorker* getCurrentWorker() const { return worker_.get(); }
    // Frames since `initialize` and since the current worker's start.
    std::uint64_t getScheduleUpdateCount() const { return scheduleUpdateCount_; }
    std::uint64_t getWorkUpdateCount() const { return workUpdateCount_; }
    // Milliseconds since the sequence and since the current worker started.
    std::int64_t getWorkTotalTime() const;
    std::int64_t getWorkTime() const;
    std::int64_t getStartScheuleTime() const { return startScheduleTime_; }
    // True when the sequence has a tag of its own.
    bool getTag(std::string& out) const;
    void* getUser() const { return user_; }

    void update(float dt) override;

private:
    // Lets the current worker take its step; true when it has ended.
    bool stepWorker(float dt);
    void finishWorker();

    std::deque<std::unique_ptr<IQXScheduleWorker>> queue_;
    std::shared_ptr<IQXScheduleWorker> worker_;  // a call under way keeps it, too
    Listeners<IQXScheduleEventListener> listeners_;
    bool cancelled_ = false, registered_ = false, finishingWorker_ = false;
    std::uint64_t scheduleUpdateCount_ = 0, workUpdateCount_ = 0;
    std::int64_t startScheduleTime_ = 0, workStartTime_ = 0;
    std::string tag_;
    void* user_;
};

}  // namespace tamselApp::util

namespace tamselApp::util::worker {

// Waits a given time.
class QXWaitWorker : public IQXScheduleWorker {
public:
    explicit QXWaitWorker(float seconds) : milliseconds_(seconds * 1000) {}
    void start(QXScheduler*) override {}
    void update(QXScheduler*, float) override {}
    bool requestCancel(QXScheduler*) override { return cancelled_ = true; }
    void end(QXScheduler*) override {}
    bool isDone(QXScheduler* scheduler) override {
        return cancelled_ || static_cast<float>(scheduler->getWorkTime()) >= milliseconds_;
    }

private:
    float milliseconds_;
    bool cancelled_ = false;
};

}  // namespace tamselApp::util::worker
