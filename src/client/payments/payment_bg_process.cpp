// Background purchases, which resume from a stored record and have no screen.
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
        case RecordState::opened:
            break;
    }
    return idle;
}

}  // namespace

std::unique_ptr<PaymentBGProcess> PaymentBGProcess::restore(const TransactionRecord& record) {
    const PaymentState state = firstStateFor(record.state);
    if (state == idle || record.lacksReceipt()) return nullptr;
    auto process = std::make_unique<PaymentBGProcess>();
    process->state_ = state;
    process->recordId_ = record.id;
    process->transaction_ = record.transaction;
    // A failed purchase has a receipt only if it was missing from the store's list. Send the receipt with the
    // error report, as a last chance to get the purchase credited.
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

// Ends without notifying the player, because the purchase isn't complete yet. The manager will restore it
// from its record.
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
