#include <filesystem>

#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

namespace {

jlong free_space(const Profile& profile) {
    if (profile.free_space) return *profile.free_space;
    std::error_code error;
    const auto space = std::filesystem::space(profile.files(), error);
    return error ? -1 : static_cast<jlong>(space.available);
}

}  // namespace

void define_platform_facts(Phone& phone) {
    java::Class& facts = phone.machine.define(class_path("QVAppPlatformManager"));
    const auto text = [&](const char* name, std::string Profile::*fact) {
        facts.staticMethod(name, "()Ljava/lang/String;",
                           [&phone, fact] { return java::Text(phone.profile.*fact); });
    };
    text("getOsVersion", &Profile::os_version);
    facts.staticMethod("getOsVersionCode", "()I", [&phone] { return jint{phone.profile.os_version_code}; });
    text("getModelName", &Profile::model);
    text("getAndroidID", &Profile::android_id);
    text("getVersionName", &Profile::version_name);
    text("getVersionCode", &Profile::version_code);
    text("getCountryCode", &Profile::country);
    text("getCurrencyCode", &Profile::currency);

    // The game shows no memory figures.
    for (const char* const name : {"getNativeHeapSize", "getNativeHeapAllocatedSize", "getNativeHeapFreeSize",
                                   "getDalvikHeapTotalSize", "getDalvikHeapMaxSize", "getDalvikHeapFreeSize",
                                   "getDalvikHeapAllocatedSize", "getDalvikPss", "getNativePss",
                                   "getOtherPss", "getTotalPss", "getThreshold", "getAvailMem"})
        facts.staticMethod(name, "()J", [] { return jlong{0}; });
    facts.staticMethod("isLowMemory", "()Z", [] { return false; })
        .staticMethod("getDiskFreeSpaceInternal", "()J", [&phone] { return free_space(phone.profile); })
        .staticMethod("getDiskFreeSpaceExternal", "()J", [&phone] { return free_space(phone.profile); })
        .staticMethod("getBatteryLevel", "()F", [] { return 1.0f; })
        .staticMethod("isExternalPowerSupplyConnected", "()Z", [] { return true; });
}

}  // namespace phone::device
