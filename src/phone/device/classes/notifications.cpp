#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void defineNotificationClass(Phone& phone) {
    phone.machine.define(classPath("QVNotificationDispatcherNotify"))
        .staticMethod("registNotification", "()V",
                      [&phone] {
                          phone.records.add("push", {"register"});
                          phone.sendPushToken(phone.profile.pushToken);
                      })
        .staticMethod("registLocalNotification", "(JLjava/lang/String;Ljava/lang/String;)V",
                      [&phone](jlong, const java::Text& first, const java::Text& second) {
                          phone.records.add("push", {"local", first.value_or(""), second.value_or("")});
                      })
        .staticMethod("cancelLocalNotification", "(Ljava/lang/String;)V", [&phone](const java::Text& text) {
            phone.records.add("push", {"cancel", text.value_or("")});
        });
}

}  // namespace phone::device
