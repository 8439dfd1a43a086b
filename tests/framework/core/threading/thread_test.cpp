#include "framework/core/threading/thread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace tamselBase::Threading;

namespace {

class Worker : public Thread {
public:
    void run() override {
        ++runs;
        while (!isStopping()) std::this_thread::yield();
    }
    std::atomic<int> runs = 0;
};

// The stop request often comes before the new thread has done its first step.
TEST(Thread, JoinRightAfterStartStopsItEveryTime) {
    Worker worker;
    EXPECT_TRUE(worker.isStopped());
    for (int i = 1; i <= 200; ++i) {
        ASSERT_TRUE(worker.start());
        EXPECT_FALSE(worker.start());
        worker.join();
        ASSERT_TRUE(worker.isStopped());
        ASSERT_EQ(worker.runs, i);
    }
    worker.join();
}

TEST(Thread, JoinOfADetachedThreadOnlyAsks) {
    Worker worker;
    ASSERT_TRUE(worker.start());
    worker.detach();
    EXPECT_TRUE(worker.isDetached());
    worker.join();
    while (!worker.isStopped()) std::this_thread::yield();
}

}  // namespace
