#include "client/payments/transaction_records.h"

#include <memory>
#include <set>

#include "framework/core/database/qv_database.h"
#include "framework/core/io/directory.h"

namespace dal::payment {

namespace {

using tamselBase::Database::QVDatabase;
using tamselBase::Database::QVDatabaseError;
using tamselBase::Database::QVRecordReader;
using File = std::unique_ptr<QVDatabase>;

constexpr char kFindTable[] = "SELECT 1 FROM sqlite_master where type='table' and name='transactions';";
constexpr char kCreateTable[] =
    "CREATE TABLE transactions (id INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL, transaction_id TEXT NOT NULL, "
    "product_id TEXT NOT NULL, point_id INTEGER NOT NULL, price REAL NOT NULL, currency_unit TEXT NOT NULL, "
    "state INTEGER NOT NULL, receipt TEXT, signature TEXT, create_at DATETIME NOT NULL, update_at DATETIME, "
    "price_str TEXT, disp_price TEXT);";

// Columns that are missing from databases created by early versions of the game.
constexpr struct {
    const char *name, *statement;
} kAddedColumns[] = {
    {"price_str", "ALTER TABLE transactions ADD COLUMN price_str TEXT;"},
    {"disp_price", "ALTER TABLE transactions ADD COLUMN disp_price TEXT;"},
};

template <class... Values>
bool run(QVDatabase& file, const char* statement, Values... values) {
    std::optional<QVDatabaseError> error;
    return file.executeFormattedQuery(error, statement, values...);
}

// Calls `handleRow` for each row. Returns false if the query fails, even after some rows have been read.
template <class RowHandler, class... Values>
bool read(QVDatabase& file, RowHandler handleRow, const char* query, Values... values) {
    std::optional<QVDatabaseError> error;
    std::optional<QVRecordReader> row;
    if (!file.executeFormattedQueryForRead(error, row, query, values...)) return false;
    while (row->next(error)) handleRow(*row);
    return !error;
}

// ---- Opening

bool addMissingColumns(QVDatabase& file) {
    std::set<std::string> columns;
    const auto handleRow = [&](const QVRecordReader& row) { columns.insert(row.textValue("name")); };
    if (!read(file, handleRow, "PRAGMA table_info('transactions');")) return false;
    for (const auto& [name, statement] : kAddedColumns)
        if (!columns.contains(name)) run(file, statement);
    return true;
}

File open() {
    const std::string path = std::string(tamselBase::IO::Directory::getIMP()->getDocumentsPath()) + "/ptxn";
    File file = tamselBase::Database::openGameDatabase(path, "transactions").database;
    if (!file) return nullptr;

    bool hasTable = false;
    const auto handleRow = [&](const QVRecordReader&) { hasTable = true; };
    const bool isReady = read(*file, handleRow, kFindTable) &&
                         (hasTable ? addMissingColumns(*file) : run(*file, kCreateTable));
    return isReady ? std::move(file) : nullptr;
}

// ---- Rows

template <class... Values>
bool change(int recordId, const char* statement, Values... values) {
    const File file = recordId ? open() : nullptr;
    return file && run(*file, statement, values..., recordId);
}

TransactionRecord recordOf(const QVRecordReader& row) {
    return {.id = row.intValue("id"),
            .state = RecordState(row.intValue("state")),
            .transaction = {.transactionId = row.textValue("transaction_id"),
                            .productId = row.textValue("product_id"),
                            .pointId = row.intValue("point_id"),
                            .price = float(row.doubleValue("price")),
                            .priceString = row.textValue("price_str"),
                            .displayPrice = row.textValue("disp_price"),
                            .currencyCode = row.textValue("currency_unit"),
                            .receipt = row.textValue("receipt"),
                            .signature = row.textValue("signature")},
            .hasReceipt = !row.isNull("receipt") && !row.isNull("signature")};
}

template <class... Values>
std::vector<TransactionRecord> select(const char* query, Values... values) {
    std::vector<TransactionRecord> records;
    const auto handleRow = [&](const QVRecordReader& row) { records.push_back(recordOf(row)); };
    if (const File file = open()) read(*file, handleRow, query, values...);
    return records;
}

}  // namespace

int addTransactionRecord(const Transaction& transaction) {
    const File file = open();
    if (!file || !run(*file,
                      "INSERT INTO transactions (transaction_id, product_id, point_id, price, price_str, "
                      "disp_price, currency_unit, state, create_at) "
                      "VALUES (%s, %s, %d, %f, %s, %s, %s, 0, datetime('now'));",
                      transaction.transactionId.c_str(), transaction.productId.c_str(), transaction.pointId,
                      double(transaction.price), transaction.priceString.c_str(),
                      transaction.displayPrice.c_str(), transaction.currencyCode.c_str()))
        return 0;
    int id = 0;
    const auto handleRow = [&](const QVRecordReader& row) { id = row.intValue("id"); };
    read(*file, handleRow, "SELECT last_insert_rowid() AS id;");
    return id;
}

bool updateTransactionRecord(int recordId, RecordState state) {
    return change(recordId, "UPDATE transactions SET state = %d, update_at = datetime('now') WHERE id = %d;",
                  int(state));
}

bool storeReceiptToTransactionRecord(int recordId, const Transaction& transaction, RecordState state) {
    return change(
        recordId,
        "UPDATE transactions SET receipt = %s, signature = %s, state = %d, update_at = datetime('now') "
        "WHERE id = %d;",
        transaction.receipt.c_str(), transaction.signature.c_str(), int(state));
}

bool deleteTransactionRecord(int recordId) {
    return change(recordId, "DELETE FROM transactions WHERE id = %d;");
}

std::vector<TransactionRecord> pendingTransactionRecords() {
    return select("SELECT * FROM transactions WHERE state > 0;");
}

bool getTransaction() {
    return !pendingTransactionRecords().empty();
}

std::optional<TransactionRecord> waitingTransactionRecord(const std::string& productId) {
    const auto records =
        select("SELECT * FROM transactions WHERE state = 0 AND product_id = %s ORDER BY id DESC;",
               productId.c_str());
    return records.empty() ? std::nullopt : std::optional(records.front());
}

}  // namespace dal::payment
