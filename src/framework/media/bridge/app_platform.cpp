#include "framework/media/bridge/app_platform.h"

#include <cmath>

#include "framework/media/bridge/java_call.h"

namespace tamselBase {

namespace {

constexpr char kManager[] = "QVAppPlatformManager";

std::string text(const char* getter) {
    return Java::call<Java::OptionalString>(kManager, getter, "()Ljava/lang/String;").value_or("");
}

jlong size(const char* getter) {
    return Java::call<jlong>(kManager, getter, "()J");
}

// Use double, because float isn't precise enough and could round the free space up.
std::int64_t inUnit(jlong bytes, SIZE_UNIT unit) {
    return static_cast<std::int64_t>(std::ldexp(static_cast<double>(bytes), -10 * unit));
}

}  // namespace

QVAppPlatform* QVAppPlatform::instance() {
    static QVAppPlatform platform;
    return &platform;
}

QVAppPlatform::QVAppPlatform() {
    osVersion = text("getOsVersion");
    osVersionCode = static_cast<float>(Java::call<jint>(kManager, "getOsVersionCode", "()I"));
    modelName = text("getModelName");
    androidId = text("getAndroidID");
    versionName = text("getVersionName");
    versionCode = text("getVersionCode");
    countryCode = text("getCountryCode");
    currencyCode = text("getCurrencyCode");
}

std::int64_t QVAppPlatform::getUsedMemorySize(SIZE_UNIT unit) {
    return inUnit(size("getNativeHeapAllocatedSize") + size("getDalvikHeapAllocatedSize"), unit);
}

bool QVAppPlatform::getMemoryInfo(MemoryInfo& out, SIZE_UNIT unit) {
    const auto read = [unit](const char* getter) { return inUnit(size(getter), unit); };
    out.usedMemory = getUsedMemorySize(unit);
    out.nativeHeapSize = read("getNativeHeapSize");
    out.nativeHeapAllocated = read("getNativeHeapAllocatedSize");
    out.nativeHeapFree = read("getNativeHeapFreeSize");
    out.javaHeapTotal = read("getDalvikHeapTotalSize");
    out.javaHeapMax = read("getDalvikHeapMaxSize");
    out.javaHeapFree = read("getDalvikHeapFreeSize");
    out.javaHeapAllocated = read("getDalvikHeapAllocatedSize");
    out.javaPss = read("getDalvikPss");
    out.nativePss = read("getNativePss");
    out.otherPss = read("getOtherPss");
    out.totalPss = read("getTotalPss");
    out.lowMemory = Java::call<bool>(kManager, "isLowMemory", "()Z");
    out.threshold = read("getThreshold");
    out.availMem = read("getAvailMem");
    return true;
}

std::int64_t QVAppPlatform::getDiskFreeSpace(DFI_TARGET target, SIZE_UNIT unit) {
    if (target & DFI_TARGET_INTERNAL) return inUnit(size("getDiskFreeSpaceInternal"), unit);
    if (target & DFI_TARGET_EXTERNAL) return inUnit(size("getDiskFreeSpaceExternal"), unit);
    return 0;
}

float QVAppPlatform::getBatteryLevel() {
    return Java::call<jfloat>(kManager, "getBatteryLevel", "()F");
}

bool QVAppPlatform::isExternalPowerSupplyConnected() {
    return Java::call<bool>(kManager, "isExternalPowerSupplyConnected", "()Z");
}

}  // namespace tamselBase
