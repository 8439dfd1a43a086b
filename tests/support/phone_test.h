// A fixture for headless tests of client code. Each test gets a phone with a new profile, a running framework
// and a client without data. The test runs on the GL thread. Tests with this fixture must link
// framework_start and client/storage. Use `ClientTest` (client_test.h) for tests that send requests.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "client/base/game_data.h"
#include "client/base/plm_data.h"
#include "client/base/tamsel_key_vanto.h"
#include "client/storage/personal_database.h"
#include "client/storage/zq_common_data.h"
#include "client/storage/zq_database_manager.h"
#include "engine/base/settings_store.h"
#include "engine/scene/scheduler.h"
#include "framework/core/threading/artillery_std.h"
#include "framework/core/util/time_helper.h"
#include "framework/start/framework_start.h"
#include "phone/device/phone.h"
#include "support/temporary_folder.h"

class PhoneTest : public testing::Test {
protected:
    static constexpr std::chrono::seconds kTimeout{120};  // in real time; only failing tests wait this long
    static constexpr float kFrameSeconds = 1.0f / 60;

    PhoneTest() { start(); }
    ~PhoneTest() override { stop(); }

    // Restarts the app. Its files are kept, but everything in memory is lost.
    void restart() {
        stop();
        start();
    }

    // Waits for the job thread and runs the functions that it posts to the GL thread, until neither thread
    // has anything left to do. No game time passes.
    void settle() {
        do {
            ASSERT_TRUE(jobs().waitUntilIdle(kTimeout));
        } while (runPosts());
    }
    // Runs the functions posted to the GL thread until `done` returns true. Returns false on a timeout. Use
    // this instead of `settle` to wait for other threads, or while a job is stalled.
    [[nodiscard]] bool passUntil(const std::function<bool()>& done) {
        const auto deadline = std::chrono::steady_clock::now() + kTimeout;
        while (!done()) {
            if (std::chrono::steady_clock::now() > deadline) return false;
            if (!runPosts()) std::this_thread::yield();
        }
        return true;
    }
    // Runs the game for this much game time, frame by frame, with updates and timers but without drawing.
    // Calls `settle` before each frame.
    void playFor(float seconds) {
        for (; seconds > 0; seconds -= kFrameSeconds) {
            settle();
            played_ += std::chrono::duration<double>(kFrameSeconds);
            engine::Scheduler::shared().pass(kFrameSeconds);
            engine::Scheduler::shared().endFrame();
            engine::ReleasePool::shared().drain();
        }
        settle();
    }

    static tamselBase::Threading::generic::Artillery_Std& jobs() {
        return static_cast<tamselBase::Threading::generic::Artillery_Std&>(
            *tamselBase::Threading::Artillery::init());
    }

    TemporaryFolder assets;  // files that are here when the phone starts can be found by name
    TemporaryFolder folder;
    std::unique_ptr<phone::device::Phone> phone;

private:
    void start() {
        plmData::deleteInstance();
        *GameData::getInstance() = {};
        *PersonalDatabase::getInstance() = {};
        *ZQDatabaseManager::getInstance() = {};
        *ZQCommonData::getInstance() = {};
        TamselKeyVanto::clearNetworkKey();
        XDiffTime = 0;

        phone::device::Profile profile = phone::device::loadProfile(folder / "profile");
        profile.assets = assets.path();
        phone = std::make_unique<phone::device::Phone>(
            std::move(profile), phone::device::Options{.clock = [this] {
                return std::chrono::round<std::chrono::milliseconds>(played_);
            }});
        engine::SettingsStore::shared().open(folder / "settings.json");
        EXPECT_TRUE(phone->start());
    }
    void stop() {
        jobs().cancelJob(nullptr);
        settle();
        tamselBaseTerminateGlobals(nullptr);
        phone.reset();
    }
    bool runPosts() {
        const bool any = phone->queue.anyDue() && !phone->inBackground();
        phone->pass();
        return any;
    }

    std::chrono::duration<double> played_{0};  // current time of the phone's clock
};
