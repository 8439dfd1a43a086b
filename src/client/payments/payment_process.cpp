#include "client/payments/payment_process.h"

#include <algorithm>
#include <array>
#include <utility>

#include "client/base/json.h"
#include "client/base/json_writer.h"
#include "client/payments/payment_process_manager.h"
#include "framework/core/data/uuid.h"

namespace dal::payment {

using enum PaymentState;
using tamselBase::payment::QVPaymentDispatcher;
using tamselBase::payment::QVPaymentProduct;

namespace {

constexpr RequestId kRequestId = 0;  // constant, because only one request runs at a time
constexpr int kCancelledByPlayer = -1005;
constexpr int kRecordNotWritten = -1;

QVPaymentDispatcher& store() {
    return *QVPaymentDispatcher::getInstance();
}

PaymentProcessManager& manager() {
    return *PaymentProcessManager::getInstance();
}

const QVPaymentProduct* find(const Products& products, const std::string& productId) {
    const auto found = std::ranges::find(products, productId, &QVPaymentProduct::productIdentifier);
    return found == products.end() ? nullptr : *found;
}

}  // namespace

PaymentProcess::PaymentProcess(PaymentServer& server, PaymentUI& ui) : ui_(&ui) {
    setServer(server);
}

PaymentProcess::~PaymentProcess() {
    releaseConnection();
    if (attachedTo_) attachedTo_->detachPaymentProcess(this);
}

void PaymentProcess::setServer(PaymentServer& server) {
    server_ = &server;
    server.setReplyHandler(this);
}

bool PaymentProcess::start(const std::string& productId, int pointId, const std::string& extraText,
                           int quantity) {
    if (isRunning()) return false;
    if (productId.empty() || !store().isAvailablePayment()) {
        fail(FailReason::notOnOffer);
        return false;
    }
    transaction_ = {.productId = productId, .pointId = pointId};
    extraText_ = extraText;
    quantity_ = quantity;
    state_ = processStart;
    return true;
}

PaymentState PaymentProcess::proceed() {
    const PaymentState before = state_;
    step();
    const PaymentState after = state_;
    if (after != before) notifyState(before);
    return after;
}

void PaymentProcess::replyShowPopUp() {
    if (isRunning()) state_ = processEnd;
}

bool PaymentProcess::isWaitPurchaseFinish(const std::optional<std::string>& productId) const {
    return state_ == processRequstPaymentWait && (!productId || *productId == transaction_.productId);
}

// ---- Steps

// Runs the next step. Enters the waiting state before sending a request, because a request that fails
// immediately calls back before the request function returns.
void PaymentProcess::step() {
    switch (state_) {
        case processStart:
            if (!manager().isForegroundRunning()) return;
            state_ = processPaymentDetailsWait;
            return store().requestPaymentDetails(std::array{transaction_.productId.c_str()});

        case processTransactionStart:
            state_ = processTransactionStartWait;
            connection_ = server_->startTransaction(transaction_, extraText_, quantity_);
            return;
        case processTransactionStartEnd:
        case processTransactionUpdateStartEnd:
            releaseConnection();
            return enterNextState();
        case processRequstPayment:
            state_ = processRequstPaymentWait;
            return store().requestPayment(kRequestId, transaction_.productId, quantity_);

        // Successful and deferred payments aren't reported to the platform. It learns of them only from the
        // receipt.
        case processTransactionUpdateSuccess:
            state_ = processTransactionUpdateSuccessWait;
            return replyUpdateTransactionSuccess(true);
        case processTransactionUpdateSuccessEnd:
            state_ = processAndroidRequestPurchases;
            return;
        case processTransactionUpdateDeferred:
            state_ = processTransactionUpdateDeferredWait;
            return replyUpdateTransactionDeferred(true);
        case processTransactionUpdateDeferredEnd:
            state_ = processEnd;
            return;

        case processTransactionUpdateCancel:
            state_ = processTransactionUpdateCancelWait;
            connection_ = server_->updateTransactionCancel(transaction_);
            return;
        case processTransactionUpdateCancelEnd:
            state_ = processCancel;
            return releaseConnection();
        case processTransactionUpdateError:
            state_ = processTransactionUpdateErrorWait;
            connection_ = server_->updateTransactionError(transaction_, error_.report());
            return;
        case processTransactionUpdateErrorEnd:
            state_ = processFail;
            return releaseConnection();

        case processAndroidRequestPurchases:
            state_ = processAndroidPurchasesWait;
            return store().requestPurchases();
        case processAndroidConsumePurchase:
            state_ = processAndroidConsumePurchaseWait;
            return store().consumePurchase(kRequestId, purchase_.get());
        case processValidateReceipt:
            state_ = processValidateReceiptWait;
            connection_ = server_->validateReceipt(transaction_);
            return;
        case processValidateReceiptEnd:
            state_ = processTransactionUpdateFinish;
            return releaseConnection();
        case processTransactionUpdateFinish:
            state_ = processTransactionUpdateFinishWait;
            connection_ = server_->updateTransactionFinish(transaction_);
            return;

        case processSuccess:
            return showResult(PaymentResult::success);
        case processFail:
            return showResult(PaymentResult::failure);
        case processCancel:
            return showResult(PaymentResult::cancelled);
        case processEnd:
            state_ = idle;
            return releaseConnection();
        default:  // idle, or waiting
            return;
    }
}

void PaymentProcess::releaseConnection() {
    if (connection_) server_->fin(std::exchange(connection_, nullptr));
}

void PaymentProcess::enterNextState() {
    if (nextState_ == idle) return fail(FailReason::storeFailed);
    state_ = std::exchange(nextState_, idle);
}

void PaymentProcess::fail(FailReason reason) {
    failReason_ = reason;
    state_ = processFail;
}

bool PaymentProcess::move(PaymentState from, PaymentState to) {
    if (state_ != from) return false;
    state_ = to;
    return true;
}

void PaymentProcess::notifyState(PaymentState previousState) {
    ui_->notifyPaymentState(previousState);
}

void PaymentProcess::showResult(PaymentResult result) {
    state_ = processPopUpWait;
    ui_->requestShowPaymentResultPopUp(result,
                                       result == PaymentResult::failure ? failReason_ : FailReason::none);
}

std::string PaymentProcess::Error::report() const {
    if (code == 0) return "";
    JsonWriter report;
    report.add("error_code", code).add("error_message", message);
    if (!receipt.empty()) report.add("error_receipt", receipt);
    if (!signature.empty()) report.add("error_signature", signature);
    return report.text();
}

// ---- The store's answers

void PaymentProcess::didFinishLoadingProductList(const Products& valid, const Products&) {
    if (state_ != processPaymentDetailsWait) return;
    const QVPaymentProduct* const product = find(valid, transaction_.productId);
    if (!product) return fail(FailReason::notOnOffer);
    transaction_.price = product->price;
    transaction_.priceString = product->priceString;
    transaction_.displayPrice = product->displayPrice;
    transaction_.currencyCode = product->currencyCode;
    if (getTransaction()) return fail(FailReason::unfinishedPurchases);
    state_ = processTransactionStart;
}

void PaymentProcess::didFailLoadingProductList(int, Text) {
    if (state_ == processPaymentDetailsWait) fail(FailReason::storeFailed);
}

void PaymentProcess::didStartPurchaseProduct(RequestId) {
    replyUpdateTransactionStart(true);
}

void PaymentProcess::didFinishPurchaseProduct(RequestId, Text, Text purchaseData, Text signature) {
    storeReceipt(purchaseData, signature);
    endPayment(processTransactionUpdateSuccess);
}

void PaymentProcess::didFailPurchaseProduct(RequestId, Text, int code, Text message) {
    if (code == kCancelledByPlayer) {
        updateTransactionRecord(recordId_, RecordState::cancelled);
        return endPayment(processTransactionUpdateCancel);
    }
    error_ = {code, message};
    failReason_ = FailReason::storeFailed;
    updateTransactionRecord(recordId_, RecordState::failed);
    endPayment(processTransactionUpdateError);
}

void PaymentProcess::didDeferredPurchaseProduct(RequestId, Text, int, Text) {
    endPayment(processTransactionUpdateDeferred);
}

void PaymentProcess::endPayment(PaymentState next) {
    state_ = processTransactionUpdateStartEnd;
    nextState_ = next;
}

void PaymentProcess::storeReceipt(Text purchaseData, Text signature) {
    transaction_.receipt = purchaseData;
    transaction_.signature = signature;
    storeReceiptToTransactionRecord(recordId_, transaction_, RecordState::paid);
}

void PaymentProcess::deleteRecord() {
    if (recordId_ && !deleteTransactionRecord(recordId_)) manager().postponeToNextStart(getProductId());
}

void PaymentProcess::didFinishLoadingPurchaseList(const Products& purchases) {
    if (state_ != processAndroidPurchasesWait) return;
    const QVPaymentProduct* const purchase = find(purchases, transaction_.productId);
    if (!purchase) return handleMissingPurchase();
    // Save the receipt before consuming the purchase. The store no longer lists consumed purchases, so the
    // record will be the only way to get this one credited.
    if (!storeReceiptToTransactionRecord(recordId_, transaction_, RecordState::toConsume)) {
        manager().postponeToNextStart(getProductId());
        return leaveUnconsumed();
    }
    purchase_ = purchase->shared_from_this();
    state_ = processAndroidConsumePurchase;
}

void PaymentProcess::leaveUnconsumed() {
    state_ = processSuccess;  // the payment itself has succeeded
}

void PaymentProcess::handleMissingPurchase() {
    leaveUnconsumed();
}

void PaymentProcess::didFailLoadingPurchaseList(int, Text) {
    if (state_ == processAndroidPurchasesWait) leaveUnconsumed();
}

void PaymentProcess::didFailConsumePurchase(RequestId, int, Text) {
    if (state_ == processAndroidConsumePurchaseWait) leaveUnconsumed();
}

void PaymentProcess::didFinishConsumePurchase(RequestId, Text, Text purchaseData, Text signature) {
    if (!move(processAndroidConsumePurchaseWait, processValidateReceipt)) return;
    if (transaction_.receipt.empty()) storeReceipt(purchaseData, signature);
    updateTransactionRecord(recordId_, RecordState::consumed);
}

// ---- The platform's answers

void PaymentProcess::replyStartTransaction(bool success, Text, bool) {
    if (!move(processTransactionStartWait, processTransactionStartEnd)) return;
    if (!success) {
        failReason_ = FailReason::platformRefused;
        nextState_ = processFail;
        return;
    }
    transaction_.transactionId = std::to_string(QV_uuid_gen_native32());
    recordId_ = addTransactionRecord(transaction_);
    nextState_ = recordId_ ? processRequstPayment : processTransactionUpdateError;
    if (recordId_) return;
    error_ = {kRecordNotWritten, "Fail to save transaction(internal error)."};
    failReason_ = FailReason::notRecorded;
}

void PaymentProcess::replyUpdateTransactionStart(bool) {
    move(processTransactionUpdateStartWait, processTransactionUpdateStartEnd);
}

void PaymentProcess::replyUpdateTransactionSuccess(bool) {
    if (move(processTransactionUpdateSuccessWait, processTransactionUpdateSuccessEnd))
        updateTransactionRecord(recordId_, RecordState::toConsume);
}

void PaymentProcess::replyUpdateTransactionCancel(bool) {
    if (move(processTransactionUpdateCancelWait, processTransactionUpdateCancelEnd)) deleteRecord();
}

// If the report contains a receipt, the record is kept until the platform accepts the report. No result is
// shown, because the reply doesn't say whether the purchase was credited.
void PaymentProcess::replyUpdateTransactionError(bool success) {
    const bool hasReceipt = !error_.receipt.empty();
    if (!move(processTransactionUpdateErrorWait, hasReceipt ? processEnd : processTransactionUpdateErrorEnd))
        return;
    if (success || !hasReceipt)
        deleteRecord();
    else
        manager().countReceiptCheck(false);
}

void PaymentProcess::replyUpdateTransactionDeferred(bool) {
    move(processTransactionUpdateDeferredWait, processTransactionUpdateDeferredEnd);
}

void PaymentProcess::replyValidateReceipt(bool success, Text body) {
    if (state_ != processValidateReceiptWait) return;
    const JSON::Document reply = JSON::parse(body);
    const bool isAccepted = success && JSON::getString(reply, "data/status") == "success";
    if (isAccepted) deleteRecord();
    manager().countReceiptCheck(isAccepted);
    state_ = isAccepted ? processValidateReceiptEnd : processEnd;
}

void PaymentProcess::replyUpdateTransactionFinish(bool) {
    move(processTransactionUpdateFinishWait, processSuccess);
}

}  // namespace dal::payment
