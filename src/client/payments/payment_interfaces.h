// Where the four sides of a purchase meet: the process, the client of the publisher's platform, the screen
// that shows a purchase, and whoever tells of one that was finished in the background. All on the GL thread.
#pragma once

#include <string>

namespace dal::payment {

// Each is named after its step. A state that ends in Wait is left only by an answer of the store, the
// platform or the player; one that ends in End gives the finished request back.
enum class PaymentState {
    idle,  // not started, or ended
    processStart,
    processPaymentDetailsWait,
    processTransactionStart,
    processTransactionStartWait,
    processTransactionStartEnd,
    processRequstPayment,
    processRequstPaymentWait,
    processTransactionUpdateStartWait,
    processTransactionUpdateStartEnd,
    processTransactionUpdateSuccess,
    processTransactionUpdateSuccessWait,
    processTransactionUpdateSuccessEnd,
    processTransactionUpdateCancel,
    processTransactionUpdateCancelWait,
    processTransactionUpdateCancelEnd,
    processTransactionUpdateError,
    processTransactionUpdateErrorWait,
    processTransactionUpdateErrorEnd,
    processTransactionUpdateDeferred,
    processTransactionUpdateDeferredWait,
    processTransactionUpdateDeferredEnd,
    processAndroidRequestPurchases,
    processAndroidPurchasesWait,
    processAndroidConsumePurchase,
    processAndroidConsumePurchaseWait,
    processValidateReceipt,
    processValidateReceiptWait,
    processValidateReceiptEnd,
    processTransactionUpdateFinish,
    processTransactionUpdateFinishWait,
    processSuccess,
    processFail,
    processCancel,
    processPopUpWait,
    processEnd,
};

enum class PaymentResult { success, failure, cancelled };

enum class FailReason {
    none = 0,
    platformRefused = 1,  // it did not open the transaction
    notOnOffer = 2,       // the store is switched off, or does not know the product
    notRecorded = 5,      // the transaction could not be written down
    storeFailed = 6,
    unfinishedPurchases = 8,  // earlier ones must be settled first
};

class PaymentUI {
public:
    // After each step that changed the state. With `processEnd` the process has just ended.
    virtual void notifyPaymentState(PaymentState previousState) = 0;
    // The process then waits for its `replyShowPopUp`.
    virtual void requestShowPaymentResultPopUp(PaymentResult kind, FailReason reason) = 0;

protected:
    ~PaymentUI() = default;
};

class PaymentCompletionHandler {
public:
    using COMPLETION_TYPE = PaymentResult;

    virtual ~PaymentCompletionHandler() = default;
    virtual void handleCompletion(COMPLETION_TYPE type) = 0;
};

class PaymentServerReplyHandler {
public:
    virtual void replyStartTransaction(bool success, const std::string& transactionId, bool deferred) = 0;
    virtual void replyUpdateTransactionStart(bool success) = 0;
    virtual void replyUpdateTransactionSuccess(bool success) = 0;
    virtual void replyUpdateTransactionCancel(bool success) = 0;
    virtual void replyUpdateTransactionError(bool success) = 0;
    virtual void replyUpdateTransactionDeferred(bool success) = 0;
    virtual void replyValidateReceipt(bool success, const std::string& body) = 0;
    virtual void replyUpdateTransactionFinish(bool success) = 0;

protected:
    ~PaymentServerReplyHandler() = default;
};

// What is known of one purchase.
struct Transaction {
    std::string transactionId = "-1";  // the game's own; made when the platform has opened one
    std::string productId = {};        // the store's name of the package
    int pointId = 0;                   // the game server's
    float price = 0;
    std::string priceString = {}, displayPrice = {}, currencyCode = {};
    std::string receipt = {}, signature = {};  // empty until the store has given them
};

// Each request is answered once, later, at the reply handler, unless its connection is given back before.
class PaymentServer {
public:
    using Connection = void*;

    virtual ~PaymentServer() = default;

    void setReplyHandler(PaymentServerReplyHandler* handler) { replyHandler_ = handler; }

    virtual void fin(Connection connection) = 0;
    virtual Connection startTransaction(const Transaction& transaction, const std::string& extraText,
                                        int quantity) = 0;
    virtual Connection updateTransactionStart(const Transaction& transaction) = 0;
    virtual Connection updateTransactionSuccess(const Transaction& transaction) = 0;
    virtual Connection updateTransactionCancel(const Transaction& transaction) = 0;
    // The report is a JSON text, or empty.
    virtual Connection updateTransactionError(const Transaction& transaction, const std::string& report) = 0;
    virtual Connection updateTransactionDeferred(const Transaction& transaction) = 0;
    virtual Connection updateTransactionFinish(const Transaction& transaction) = 0;
    virtual Connection validateReceipt(const Transaction& transaction) = 0;

protected:
    PaymentServerReplyHandler* replyHandler_ = nullptr;
};

}  // namespace dal::payment
