#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void defineHandlerClasses(Phone& phone) {
    phone.machine.define(classPath("QVHandler"));
    phone.machine.define(classPath("QVHandlerDispatcherNotify"))
        .staticMethod("handlerPost", "(JJI)V", [&phone](jlong function, jlong argument, jint number) {
            phone.queue.post([&phone, function, argument, number] {
                phone.machine.callNative(classPath("QVHandler"), "nativeCallbackFuncForHandlerPost", function,
                                         argument, number);
            });
        });
}

}  // namespace phone::device
