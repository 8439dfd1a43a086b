#include <bit>

#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void defineLocationClass(Phone& phone) {
    java::Class& location = phone.machine.define(classPath("QVGeoLocationHeloper"));
    for (const char* const name : {"initialize", "isAvailable", "isGpsUsable", "isNetUsable"})
        location.staticMethod(name, "()Z", [] { return true; });
    location.staticMethod("start", "()Z", [&phone] {
        phone.records.add("location", {"start"});
        phone.locationServiceRuns = true;
        phone.setPosition(phone.profile.position);
        return true;
    });
    const Position& position = phone.profile.position;
    location.staticMethod("getLatitudeBits", "()J",
                          [&position] { return std::bit_cast<jlong>(position.latitude); });
    location.staticMethod("getLongitudeBits", "()J",
                          [&position] { return std::bit_cast<jlong>(position.longitude); });
    for (const char* const name : {"stop", "pause"})
        location.staticMethod(name, "()Z", [&phone, name] {
            phone.records.add("location", {name});
            phone.locationServiceRuns = false;
            return true;
        });
}

}  // namespace phone::device
