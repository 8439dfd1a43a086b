#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void definePaymentClass(Phone& phone) {
    java::Class& payment = phone.machine.define(classPath("QVPaymentBridge"));
    const java::Ref bridge = std::make_shared<java::Object>(payment);
    Store& store = phone.store;
    payment
        .staticMethod("getBridge", "()Ljp/co/kolvan/tamsel/lib/QVPaymentBridge;",
                      [&store, bridge] { return store.connected ? bridge : nullptr; })
        .method("isAvailablePayment", "()Z", [&store] { return store.available; })
        .method("requestPaymentDetails", "([Ljava/lang/String;)V",
                [&store](const std::vector<std::string>& ids) { store.requestDetails(ids); })
        .method("requestPayment", "(JLjava/lang/String;I)V",
                [&store](jlong request, const java::Text& product, jint quantity) {
                    store.requestPayment(request, product.value_or(""), quantity);
                })
        .method("requestPurchases", "()V", [&store] { store.requestPurchases(); })
        .method(
            "consumePurchase", "(JLjava/lang/String;)V",
            [&store](jlong request, const java::Text& token) { store.consume(request, token.value_or("")); });
}

}  // namespace phone::device
