// The native side of the phone's store: four requests go to the Java bridge, and what comes back goes to the
// one observer. A request that fails at once is reported before it returns. GL thread.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "client/payments/qv_payment_product.h"
#include "phone/java/jni.h"

namespace tamselBase::payment {

using RequestId = std::uint64_t;
using Products = std::vector<QVPaymentProduct*>;  // in the order of their identifiers

// Hears nothing but what it overrides.
class QVPaymentObserver {
public:
    using Text = const std::string&;

    virtual void didStartLoadingProductList() {}
    virtual void didFinishLoadingProductList(const Products& valid, const Products& invalid) {}
    virtual void didFailLoadingProductList(int code, Text message) {}

    virtual void didStartPurchaseProduct(RequestId) {}
    virtual void didFinishPurchaseProduct(RequestId, Text productId, Text purchaseData, Text signature) {}
    virtual void didFailPurchaseProduct(RequestId, Text productId, int code, Text message) {}
    virtual void didDeferredPurchaseProduct(RequestId, Text productId, int code, Text message) {}

    virtual void didStartLoadingPurchaseList() {}
    virtual void didFinishLoadingPurchaseList(const Products& purchases) {}
    virtual void didFailLoadingPurchaseList(int code, Text message) {}

    virtual void didStartConsumePurchase(RequestId) {}
    virtual void didFinishConsumePurchase(RequestId, Text productId, Text purchaseData, Text signature) {}
    virtual void didFailConsumePurchase(RequestId, int code, Text message) {}

protected:
    ~QVPaymentObserver() = default;
};

class QVPaymentDispatcher {
public:
    static QVPaymentDispatcher* getInstance();
    // While the phone is still there.
    static void deleteInstance();
    virtual ~QVPaymentDispatcher() = default;

    // Without one no request is made.
    void setPaymentObserver(QVPaymentObserver* observer) { observer_ = observer; }
    QVPaymentObserver* observer() const { return observer_; }

    virtual bool isAvailablePayment() = 0;
    virtual void requestPaymentDetails(std::span<const char* const> productIds) = 0;
    virtual void requestPayment(RequestId requestId, const std::string& productId, int quantity) = 0;
    virtual void requestPurchases() = 0;
    virtual void consumePurchase(RequestId requestId, const QVPaymentProduct* purchase) = 0;

protected:
    QVPaymentObserver* observer_ = nullptr;
};

class QVPaymentDispatcherIAB final : public QVPaymentDispatcher {
public:
    QVPaymentDispatcherIAB() { setup(); }
    ~QVPaymentDispatcherIAB() override;
    QVPaymentDispatcherIAB(const QVPaymentDispatcherIAB&) = delete;
    QVPaymentDispatcherIAB& operator=(const QVPaymentDispatcherIAB&) = delete;

    bool isAvailablePayment() override;
    void requestPaymentDetails(std::span<const char* const> productIds) override;
    void requestPayment(RequestId requestId, const std::string& productId, int quantity) override;
    void requestPurchases() override;
    void consumePurchase(RequestId requestId, const QVPaymentProduct* purchase) override;

    // For the bridge's answers. An entry takes the place of one with the same identifier.
    void addProduct(const std::shared_ptr<QVPaymentProduct>& product);
    void addPurchase(const std::shared_ptr<QVPaymentProduct>& purchase);
    void didFinishLoadingProductList();
    void didFinishLoadingPurchaseList();

private:
    void setup();
    bool isReady() const { return bridge_ != nullptr; }
    template <class... Arguments>
    void callBridge(jmethodID method, Arguments... arguments);

    jobject bridge_ = nullptr;  // a global reference
    struct {
        jmethodID isAvailablePayment, requestPaymentDetails, requestPayment, requestPurchases,
            consumePurchase;
    } methods_{};
    // Each lasts until the next request of its kind.
    std::map<std::string, std::shared_ptr<QVPaymentProduct>> products_, purchases_;
};

}  // namespace tamselBase::payment
