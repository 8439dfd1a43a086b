// Fixture with a running phone and a new profile.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <string>

#include "framework/media/bridge/java_call.h"
#include "phone/device/phone.h"
#include "support/temporary_folder.h"

class BridgeTest : public testing::Test {
protected:
    BridgeTest() { restart(); }

    void restart() {
        phone.reset();
        phone::device::Profile profile = phone::device::loadProfile(folder / "profile");
        profile.assets = folder.path();
        phone = std::make_unique<phone::device::Phone>(
            std::move(profile), phone::device::Options{.clock = [this] { return time; }});
        EXPECT_TRUE(phone->start());
    }
    void passes(int count) {
        for (int i = 0; i < count; ++i) phone->pass();
    }
    template <class... A>
    void fromJava(const char* className, const char* method, const A&... arguments) {
        phone->machine.callNative(tamselBase::Java::pathOf(className), method, arguments...);
    }
    std::vector<std::vector<std::string>> records(const char* kind) {
        std::vector<std::vector<std::string>> values;
        for (const phone::device::Record& record : phone->records.of(kind)) values.push_back(record.values);
        return values;
    }

    std::chrono::milliseconds time{0};  // current time of the phone's clock
    TemporaryFolder folder;
    std::unique_ptr<phone::device::Phone> phone;
};
