#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void define_handler(Phone& phone) {
    phone.machine.define(class_path("QVHandler"));
    phone.machine.define(class_path("QVHandlerDispatcherNotify"))
        .staticMethod("handlerPost", "(JJI)V", [&phone](jlong function, jlong argument, jint number) {
            phone.queue.post([&phone, function, argument, number] {
                phone.machine.callNative(class_path("QVHandler"), "nativeCallbackFuncForHandlerPost",
                                         function, argument, number);
            });
        });
}

}  // namespace phone::device
