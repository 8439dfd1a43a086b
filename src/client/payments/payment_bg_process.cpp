// Where a purchase in the background differs from the player's own: it starts from a record, and shows
// nothing.
#include "client/payments/payment_process.h"

namespace dal::payment {

using enum PaymentState;

namespace {

constexpr int kPurchaseNotListed = -2;

PaymentState firstStateFor(RecordState state) {
    switch (state) {
        case RecordState::paid:
            return processTransactionUpdateSuccess;
        case RecordState::toConsume:
            return processAndroidRequestPurchases;
        case RecordState::cancelled:
            return processTransactionUpdateCancel;
        case RecordState::failed:
            return processTransactionUpdateError;
        case RecordState::consumed:
            return processValidateReceipt;
        default:
            return idle;
    }
}

}  // namespace

std::unique_ptr<PaymentBGProcess> PaymentBGProcess::restore(const TransactionRecord& record) {
    const PaymentState state = firstStateFor(record.state);
    if (state == idle || record.lacksReceipt()) return nullptr;
    auto process = std::make_unique<PaymentBGProcess>();
    process->state_ = state;
    process->recordId_ = record.id;
    process->transaction_ = record.transaction;
    // Only a purchase that was missed fails with a receipt, and its report is the last chance to be credited.
    if (record.state == RecordState::failed && !record.transaction.receipt.empty())
        process->didFailConsumeProcess();
    return process;
}

PaymentState PaymentBGProcess::proceedWith(PaymentServer& server,
                                           PaymentCompletionHandler* completionHandler) {
    setServer(server);
    completionHandler_ = completionHandler;
    return proceed();
}

bool PaymentBGProcess::willConsume() const {
    return state_ != processTransactionUpdateCancel && state_ != processTransactionUpdateError &&
           state_ != processValidateReceipt;
}

void PaymentBGProcess::showResult(PaymentResult result) {
    state_ = processEnd;
    if (completionHandler_) completionHandler_->handleCompletion(result);
}

// Nothing is completed yet, so nothing is told: the manager takes the record up again.
void PaymentBGProcess::leaveUnconsumed() {
    state_ = processEnd;
}

void PaymentBGProcess::handleMissingPurchase() {
    updateTransactionRecord(recordId_, RecordState::failed);
    didFailConsumeProcess();
}

void PaymentBGProcess::didFailConsumeProcess() {
    state_ = processTransactionUpdateError;
    error_ = {kPurchaseNotListed, "Not found purchase(internal eror).", transaction_.receipt,
              transaction_.signature};
}

}  // namespace dal::payment
