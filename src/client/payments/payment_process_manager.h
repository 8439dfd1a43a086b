// Keeps purchases until store and platform have both finished them. It hears the store for all processes,
// takes up what the records and the store's list hold unfinished, and runs that in the background, a step at
// a time and never beside the player's own purchase. GL thread.
#pragma once

#include <deque>
#include <memory>
#include <set>
#include <string>

#include "client/payments/payment_process.h"
#include "engine/base/object.h"

namespace dal::payment {

class PaymentProcessManager final : public engine::Object, private tamselBase::payment::QVPaymentObserver {
public:
    static PaymentProcessManager* getInstance();
    static void deleteInstance();

    // At the launch: takes up what an earlier run left in the records. Nothing runs yet.
    void restorePaymentProcess() { createPaymentBGProcessesFromRecord(); }
    // Once there is a session. Only the first call counts.
    void startBGProcess(std::unique_ptr<PaymentServer> server,
                        std::unique_ptr<PaymentCompletionHandler> completionHandler);
    // Back in the foreground: the store may have been paid meanwhile.
    void resumeBGProcess();
    // After each login: the platform takes no receipt of a session that has ended, but may take it now.
    void retryFailedChecks();

    // The player's own purchase, which waits for the one that runs in the background. False when there is one
    // already.
    bool attachPaymentProcess(PaymentProcess* process);
    // The background goes on. A process that is destroyed does this itself.
    void detachPaymentProcess(PaymentProcess* process);

    // For the processes.
    bool isForegroundRunning() const { return foregroundState_ == Foreground::running; }
    // The product's record can't be written. Taken up again now, it would come to the same point for ever.
    void postponeToNextStart(const std::string& productId);
    void countReceiptCheck(bool isAccepted);

private:
    enum class Foreground { none, waiting, running };

    PaymentProcessManager();
    ~PaymentProcessManager() override;

    void createPaymentBGProcessesFromRecord();
    void restoreWaitPurchaseTransactionRecord(const std::string& productId);
    void requestPurchaseList();
    void endListRequest();
    void findUnfinishedPurchases();
    bool startForegroundPurchase();
    bool hasGivenUp() const;

    void scheduleStep();
    void postStep(float);
    static void processedBGProcessHandler();
    void processedBGProcess();

    // The player's while it may run, else the first in the background; null without either.
    PaymentProcess* activeProcess() const;
    bool isListForManager() const;

    void didFinishLoadingProductList(const Products& valid, const Products& invalid) override;
    void didFailLoadingProductList(int code, Text message) override;
    void didStartPurchaseProduct(RequestId id) override;
    void didFinishPurchaseProduct(RequestId id, Text productId, Text purchaseData, Text signature) override;
    void didFailPurchaseProduct(RequestId id, Text productId, int code, Text message) override;
    void didDeferredPurchaseProduct(RequestId id, Text productId, int code, Text message) override;
    void didFinishLoadingPurchaseList(const Products& purchases) override;
    void didFailLoadingPurchaseList(int code, Text message) override;
    void didFinishConsumePurchase(RequestId id, Text productId, Text purchaseData, Text signature) override;
    void didFailConsumePurchase(RequestId id, int code, Text message) override;

    std::unique_ptr<PaymentServer> server_;  // null until the background is started; outlives its processes
    std::unique_ptr<PaymentCompletionHandler> completionHandler_;
    std::deque<std::unique_ptr<PaymentBGProcess>> background_;  // the first is being run
    PaymentProcess* foreground_ = nullptr;
    Foreground foregroundState_ = Foreground::none;
    std::set<std::string> productsForNextStart_;  // products
    bool listRequested_ = false;                  // by the manager itself
    int failedChecks_ = 0;                        // of receipts, in a row
    std::string lastCheckedUserCode_;             // the user code of whoever was signed in at the last check
};

}  // namespace dal::payment
