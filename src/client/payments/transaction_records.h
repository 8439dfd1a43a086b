// The file "ptxn": every purchase from the moment in which the platform has opened its transaction until the
// platform has taken its receipt, or heard of its end. Each operation opens and closes the file. GL thread.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/payments/payment_interfaces.h"

namespace dal::payment {

// As stored.
enum class RecordState {
    opened = 0,  // no word from the store yet
    paid = 1,
    toConsume = 2,
    cancelled = 3,
    failed = 4,
    consumed = 5,  // its receipt is still to be checked
};

struct TransactionRecord {
    int id = 0;
    RecordState state = RecordState::opened;
    Transaction transaction = {};
    bool hasReceipt = false;  // and signature; both may be empty texts all the same

    bool lacksReceipt() const {
        using enum RecordState;
        return !hasReceipt && (state == paid || state == toConsume || state == consumed);
    }
};

// The id of the new record, which is `opened`; 0 when it could not be written.
int addTransactionRecord(const Transaction& transaction);
// False when the record stays as it was: the file can't be written, or the id is 0.
bool updateTransactionRecord(int recordId, RecordState state);
bool storeReceiptToTransactionRecord(int recordId, const Transaction& transaction, RecordState state);
bool deleteTransactionRecord(int recordId);

// All that are beyond `opened`, oldest first.
std::vector<TransactionRecord> pendingTransactionRecords();
// Whether there is any such.
bool getTransaction();
// The newest of that product that is still `opened`.
std::optional<TransactionRecord> waitingTransactionRecord(const std::string& productId);

}  // namespace dal::payment
