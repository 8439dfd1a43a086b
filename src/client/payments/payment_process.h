// One purchase, step by step: the store's details, a transaction at the platform and its record, the payment,
// consuming it, the check of its receipt, the result. GL thread.
//
//     server = std::make_unique<ZJPaymentServer>();  // outlives the process
//     process = std::make_unique<PaymentProcess>(*server, screen);
//     PaymentProcessManager::getInstance()->attachPaymentProcess(process.get());
//     process->start(productId, pointId);
//     if (process->proceed() == PaymentState::idle) process.reset();  // each frame
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "client/payments/payment_interfaces.h"
#include "client/payments/qv_payment_dispatcher.h"
#include "client/payments/transaction_records.h"

namespace dal::payment {

using tamselBase::payment::Products;
using tamselBase::payment::RequestId;

class PaymentProcessManager;

class PaymentProcess : public PaymentServerReplyHandler, public tamselBase::payment::QVPaymentObserver {
public:
    // Becomes the server's reply handler.
    PaymentProcess(PaymentServer& server, PaymentUI& ui);
    // At any time: it leaves the manager, which finishes in the background what is paid, and the reply that
    // it waits for is dropped.
    virtual ~PaymentProcess();
    PaymentProcess(const PaymentProcess&) = delete;
    PaymentProcess& operator=(const PaymentProcess&) = delete;

    // False when it runs already; and when nothing can be bought, but then it runs on to say so.
    bool start(const std::string& productId, int pointId, const std::string& extraText = {},
               int quantity = 1);
    // One step. Gives the state after it: `idle` at the end, which a failed receipt check reaches without any
    // result.
    PaymentState proceed();
    // The player has closed the result.
    void replyShowPopUp();

    bool isRunning() const { return state_ != PaymentState::idle; }
    PaymentState getState() const { return state_; }
    const std::string& getProductId() const { return transaction_.productId; }
    // For the payment of that product, or of any.
    bool isWaitPurchaseFinish(const std::optional<std::string>& productId = {}) const;

    // ---- The store's answers, through the manager
    void didFinishLoadingProductList(const Products& valid, const Products& invalid) override;
    void didFailLoadingProductList(int code, Text message) override;
    void didStartPurchaseProduct(RequestId) override;
    void didFinishPurchaseProduct(RequestId, Text productId, Text purchaseData, Text signature) override;
    void didFailPurchaseProduct(RequestId, Text productId, int code, Text message) override;
    void didDeferredPurchaseProduct(RequestId, Text productId, int code, Text message) override;
    void didFinishLoadingPurchaseList(const Products& purchases) override;
    void didFailLoadingPurchaseList(int code, Text message) override;
    void didFinishConsumePurchase(RequestId, Text productId, Text purchaseData, Text signature) override;
    void didFailConsumePurchase(RequestId, int code, Text message) override;

    // ---- The platform's answers
    void replyStartTransaction(bool success, Text transactionId, bool deferred) override;
    void replyUpdateTransactionStart(bool success) override;
    void replyUpdateTransactionSuccess(bool success) override;
    void replyUpdateTransactionCancel(bool success) override;
    void replyUpdateTransactionError(bool success) override;
    void replyUpdateTransactionDeferred(bool success) override;
    void replyValidateReceipt(bool success, Text body) override;
    void replyUpdateTransactionFinish(bool success) override;

protected:
    // What the platform is told of a failure.
    struct Error {
        int code = 0;  // 0: nothing
        std::string message = {}, receipt = {}, signature = {};

        std::string report() const;
    };

    PaymentProcess() = default;

    void setServer(PaymentServer& server);
    virtual void notifyState(PaymentState previousState);
    virtual void showResult(PaymentResult result);
    // It is paid, but the store does not list it.
    virtual void handleMissingPurchase();
    // It is paid, but the store can't consume it now. The record stays, for the background to finish.
    virtual void leaveUnconsumed();

    PaymentState state_ = PaymentState::idle;
    Transaction transaction_;
    int recordId_ = 0;  // 0: none
    Error error_;
    FailReason failReason_ = FailReason::none;

private:
    friend class PaymentProcessManager;

    void step();
    void releaseConnection();
    void enterNextState();
    void fail(FailReason reason);
    // False, and nothing changes, in any state but `from`.
    bool move(PaymentState from, PaymentState to);
    void endPayment(PaymentState next);
    void storeReceipt(Text purchaseData, Text signature);
    void deleteRecord();

    PaymentServer* server_ = nullptr;
    PaymentUI* ui_ = nullptr;
    PaymentProcessManager* attachedTo_ = nullptr;
    PaymentServer::Connection connection_ = nullptr;
    PaymentState nextState_ = PaymentState::idle;  // after the End state that comes
    std::string extraText_;
    int quantity_ = 1;
    std::shared_ptr<const tamselBase::payment::QVPaymentProduct> purchase_;
};

// The same steps without a screen, for a purchase that was left unfinished. The manager runs it.
class PaymentBGProcess final : public PaymentProcess {
public:
    // Runs from where the record stands; null when there is nothing to go on with.
    static std::unique_ptr<PaymentBGProcess> restore(const TransactionRecord& record);

    // One step with these two.
    PaymentState proceedWith(PaymentServer& server, PaymentCompletionHandler* completionHandler);
    // Asked of one that has not begun.
    bool willConsume() const;

private:
    void notifyState(PaymentState) override {}
    void showResult(PaymentResult result) override;
    void handleMissingPurchase() override;
    void leaveUnconsumed() override;
    void didFailConsumeProcess();

    PaymentCompletionHandler* completionHandler_ = nullptr;
};

}  // namespace dal::payment
