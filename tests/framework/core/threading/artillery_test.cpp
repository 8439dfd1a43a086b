#include "framework/core/threading/artillery_std.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <future>
#include <string>
#include <thread>

using namespace tamselBase::Threading;

namespace {

// What the jobs did, in order; a test waits for a text instead of sleeping.
class Record {
public:
    void add(const std::string& text) {
        std::lock_guard guard(m_mutex);
        m_text += text;
        m_changed.notify_all();
    }
    std::string waitFor(std::size_t length) {
        std::unique_lock guard(m_mutex);
        m_changed.wait_for(guard, std::chrono::seconds(20), [&] { return m_text.size() >= length; });
        return m_text;
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::string m_text;
};

class Job : public ArtilleryDelegate {
public:
    Job(Record& record, std::string name, std::function<void()> work = {}, int handOver = 1)
        : m_record(record), m_name(std::move(name)), m_work(std::move(work)), m_handOver(handOver) {
        ++alive;
    }
    ~Job() override { --alive; }
    void awakeFromArtillery() override {
        if (m_work) m_work();
        m_record.add(m_name);
    }
    int doneFromArtillery() override { return m_handOver; }
    int cancelFromArtillery() override {
        m_record.add("-" + m_name);
        return m_handOver;
    }

    static inline std::atomic<int> alive = 0;

private:
    Record& m_record;
    std::string m_name;
    std::function<void()> m_work;
    int m_handOver;
};

class JobThread : public testing::Test {
protected:
    void SetUp() override { artillery.initInternal(); }
    void add(const std::string& name, std::function<void()> work = {},
             Artillery::tagMETHOD method = Artillery::METHOD_TAIL) {
        artillery.schedule(new Job(record, name, std::move(work)), method);
    }
    // Holds the worker inside a job until the returned promise is set.
    std::promise<void> hold(std::function<void()> before = {}) {
        std::promise<void> release;
        add("h", [before, released = release.get_future().share()] {
            if (before) before();
            released.wait();
        });
        return release;
    }

    Record record;
    generic::Artillery_Std artillery;
};

TEST_F(JobThread, RunsInOrderWithHeadJobsFirst) {
    auto release = hold();
    while (artillery.getCount() > 0) std::this_thread::yield();
    add("1");
    add("2");
    add("3");
    add("first", {}, Artillery::METHOD_HEAD);
    release.set_value();
    EXPECT_EQ(record.waitFor(9), "hfirst123");
}

TEST_F(JobThread, ResumeRunsWhatWasQueuedBeforeThePause) {
    auto release = hold([this] { artillery.handleInterrupt(Artillery::INTERRUPT_PAUSE); });
    add("1");
    add("2");
    release.set_value();
    EXPECT_EQ(record.waitFor(1), "h");
    add("3");
    EXPECT_EQ(artillery.getCount(), 3u);
    artillery.handleInterrupt(Artillery::INTERRUPT_RESUME);  // and nothing is scheduled after it
    EXPECT_EQ(record.waitFor(4), "h123");
}

TEST_F(JobThread, PauseAfterOneLetsOneMoreJobRun) {
    auto release = hold([this] { artillery.handleInterrupt(Artillery::INTERRUPT_PAUSE_AFTER_ONE); });
    add("1");
    add("2");
    release.set_value();
    EXPECT_EQ(record.waitFor(2), "h1");
    EXPECT_EQ(artillery.getCount(), 1u);
    artillery.shutdownInternal();  // a paused thread still finishes its jobs
    EXPECT_EQ(record.waitFor(3), "h12");
}

TEST_F(JobThread, CancelReachesEveryWaitingJobAndOwnershipIsTheJobsChoice) {
    auto release = hold();
    while (artillery.getCount() > 0) std::this_thread::yield();
    Job kept(record, "k", {}, 0);
    add("1");
    artillery.schedule(&kept, Artillery::METHOD_TAIL);
    EXPECT_EQ(artillery.cancelJob(&kept), 0);
    EXPECT_EQ(artillery.getCount(), 2u);
    EXPECT_EQ(artillery.cancelJob(nullptr), 1);
    EXPECT_EQ(artillery.getCount(), 0u);
    artillery.schedule(&kept, Artillery::METHOD_TAIL);
    release.set_value();
    EXPECT_EQ(record.waitFor(6), "-1-khk");
    artillery.shutdownInternal();
    EXPECT_EQ(Job::alive, 1);  // the kept one
}

TEST_F(JobThread, RunImmediateDoesNotWaitForItsFunction) {
    struct Meeting {
        std::promise<void> go, done;
    } meeting;
    EXPECT_EQ(artillery.runImmediate_f(&meeting,
                                       [](void* arg) {
                                           auto* const m = static_cast<Meeting*>(arg);
                                           m->go.get_future().wait();
                                           m->done.set_value();
                                       }),
              0);
    meeting.go.set_value();  // would never be reached
    EXPECT_EQ(meeting.done.get_future().wait_for(std::chrono::seconds(20)), std::future_status::ready);
}

}  // namespace
