// Facts about the phone and the installed app: the HTTP client names itself with them, the sign-in sends
// them, downloads look at the free space first.
#pragma once

#include <cstdint>
#include <string>

namespace tamselBase {

// An exponent of 1024; any will do.
enum SIZE_UNIT : int {
    SIZE_UNIT_BYTE = 0,
    SIZE_UNIT_KIBIBYTE = 1,
    SIZE_UNIT_MEBIBYTE = 2,
};

enum DFI_TARGET : std::uint32_t {
    DFI_TARGET_INTERNAL = 0x80000000,
    DFI_TARGET_EXTERNAL = 0x40000000,
};

// In the unit that the caller asks for.
struct MemoryInfo {
    std::int64_t usedMemory = 0;
    std::int64_t nativeHeapSize = 0;
    std::int64_t nativeHeapAllocated = 0;
    std::int64_t nativeHeapFree = 0;
    std::int64_t javaHeapTotal = 0;
    std::int64_t javaHeapMax = 0;
    std::int64_t javaHeapFree = 0;
    std::int64_t javaHeapAllocated = 0;
    std::int64_t javaPss = 0;
    std::int64_t nativePss = 0;
    std::int64_t otherPss = 0;
    std::int64_t totalPss = 0;
    bool lowMemory = false;
    std::int64_t threshold = 0;  // below it memory is low
    std::int64_t availMem = 0;
};

// The texts are read once, at the first use; sizes and levels at each call. Any thread.
class QVAppPlatform {
public:
    static QVAppPlatform* instance();

    std::string osVersion;
    float osVersionCode = 0;
    std::string modelName;
    std::string versionName;
    std::string versionCode;
    std::string androidId;  // differs from phone to phone
    std::string countryCode;
    std::string currencyCode;

    // Of the native and the Java heap.
    static std::int64_t getUsedMemorySize(SIZE_UNIT unit);
    static bool getMemoryInfo(MemoryInfo& out, SIZE_UNIT unit);
    // 0 for an unknown target.
    static std::int64_t getDiskFreeSpace(DFI_TARGET target, SIZE_UNIT unit);
    static float getBatteryLevel();
    static bool isExternalPowerSupplyConnected();

private:
    QVAppPlatform();
};

}  // namespace tamselBase
