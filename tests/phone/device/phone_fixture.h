// Fixture with a phone that has a new profile and a clock controlled by the test.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>
#include <filesystem>
#include <memory>

#include "phone/device/native_part.h"
#include "phone/device/phone.h"
#include "phone/log/android_log.h"
#include "support/temporary_folder.h"

class PhoneTest : public testing::Test {
protected:
    void SetUp() override {
        phone::log::forget();
        native.take();
        native.shouldRefuse = nullptr;
        restart();
    }
    void TearDown() override { device.reset(); }

    void restart() {
        device.reset();
        phone::device::Profile profile = phone::device::loadProfile(folder);
        profile.assets = folder;
        device = std::make_unique<phone::device::Phone>(
            std::move(profile), phone::device::Options{.clock = [this] { return now; }});
    }
    void passes(int count) {
        for (int i = 0; i < count; ++i) device->pass();
    }
    template <class... A>
    void call(const char* type, const char* name, const char* signature, A... arguments) {
        JNIEnv* const java = device->machine.attach();
        const jclass found = java->FindClass((std::string("jp/co/kolvan/tamsel/lib/") + type).c_str());
        java->CallStaticVoidMethod(found, java->GetStaticMethodID(found, name, signature), arguments...);
    }
    jstring string(const char* text) { return device->machine.attach()->NewStringUTF(text); }

    const TemporaryFolder temporary;
    const std::filesystem::path folder = temporary.path();
    std::chrono::milliseconds now{0};
    std::unique_ptr<phone::device::Phone> device;
};
