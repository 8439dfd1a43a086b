#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"
#include "phone/log/android_log.h"

namespace phone::device {

void defineHelperClasses(Phone& phone) {
    phone.machine.define(classPath("QVJNIHelper"))
        .staticMethod("setContext", "(Landroid/app/Activity;)V", [](const java::Ref&) {})
        .staticMethod("isSoundStateRecieverMapped", "()Z", [&phone] { return phone.silent(); })
        .staticMethod("isAudioSilentMode", "()Z", [&phone] { return phone.silent(); })
        .staticMethod("getAudioMasterVolume", "()F", [] { return 1.0f; })
        .staticMethod("getAudioOutputDevice", "()I", [] { return jint{0}; })
        .staticMethod("vibrate", "(II)V", [&phone](jint first, jint second) {
            phone.records.add("vibrate", {std::to_string(first), std::to_string(second)});
        });
    phone.machine.define(classPath("IndependenceException"));
    phone.machine.define(classPath("IndependenceCrasher"))
        .staticMethod("crash", "(Ljava/lang/String;)V",
                      [](const java::Text& text) { log::error("Crash", text.value_or("")); });
}

}  // namespace phone::device
