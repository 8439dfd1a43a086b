#include "client/storage/database_connector.h"

#include <openssl/evp.h>

#include <algorithm>
#include <array>

#include "client/base/game_data.h"
#include "client/base/rb159.h"
#include "client/base/tamsel_key_vanto.h"
#include "client/storage/low_storage.h"
#include "framework/core/data/text_encodings.h"
#include "framework/core/database/qv_database.h"
#include "framework/core/io/directory.h"

using namespace tamselBase;
using Database::QVDatabase;
using Database::QVRecordReader;

namespace {

constexpr std::size_t kMaxPathLength = 1022;
constexpr std::size_t kDigestSize = 16;

// The table with the player's identity, the only data that can't be recovered if it is lost.
constexpr const char* kIdentityTable = "personal";
constexpr const char* kLossTable = "loss";
constexpr int kLossRow = 1;

Data::RB159 cipher() {
    return Data::RB159(*TamselKeyVanto::getDatabaseKey());
}

}  // namespace

std::unique_ptr<QVDatabase> DatabaseConnector::spAppDatabase;
std::map<DatabaseConnector::Row, std::string> DatabaseConnector::sPendingRows;
bool DatabaseConnector::sTransaction = false;
int DatabaseConnector::sConnectorCount = 0;

DatabaseConnector::DatabaseConnector() {
    ++sConnectorCount;
    if (!spAppDatabase) openFile();
}

void DatabaseConnector::openFile() {
    const std::string folder = IO::Directory::getIMP()->getDocumentsPath();
    const std::string path = folder + "/" + GameData::getInstance()->getDatabaseName();
    if (folder.empty() || path.size() > kMaxPathLength) return;
    auto [database, wasReplaced] = Database::openGameDatabase(path, kIdentityTable);
    spAppDatabase = std::move(database);
    if (wasReplaced) write(kLossTable, kLossRow, "untold");
}

DatabaseConnector::~DatabaseConnector() {
    if (--sConnectorCount > 0) return;
    commit();
    spAppDatabase.reset();
}

bool DatabaseConnector::read(const char* table, int id, std::string& out) {
    if (const auto row = sPendingRows.find({table, id}); row != sPendingRows.end()) {
        out = row->second;
        return true;
    }
    if (!spAppDatabase) return true;
    std::optional<Database::QVDatabaseError> error;
    std::optional<QVRecordReader> row;
    // Check whether the table exists, because a query on a missing table is retried several times before it
    // fails.
    if (spAppDatabase->executeFormattedQueryForRead(
            error, row, "SELECT count(*) AS count FROM sqlite_master WHERE type = 'table' AND name = %s",
            table) &&
        row->next(error) && row->intValue("count") == 0) {
        return true;
    }
    const std::string select = std::string("SELECT content, hash FROM ") + table + " WHERE id = %d";
    if (!spAppDatabase->executeFormattedQueryForRead(error, row, select.c_str(), id) || !row->next(error))
        return true;

    const auto text = cipher().decodeText(row->textValue("content"));
    const bool isIntact = text && getHashString(*text) == row->textValue("hash");
    out = isIntact ? *text : "";
    return isIntact;
}

std::string DatabaseConnector::readText(const char* table, int id) {
    std::string text;
    read(table, id, text);
    return text;
}

void DatabaseConnector::write(const char* table, int id, std::string_view text) {
    const bool isOwnTransaction = !sTransaction;
    begin();
    sPendingRows.insert_or_assign({table, id}, text);
    if (isOwnTransaction) commit();
}

void DatabaseConnector::begin() {
    if (!std::exchange(sTransaction, true) && spAppDatabase) spAppDatabase->beginTransaction();
}

void DatabaseConnector::commit() {
    if (!std::exchange(sTransaction, false)) return;
    if (spAppDatabase) recreateDamagedTables();
    // True if the identity table is damaged. The whole file is then replaced the next time it is opened.
    bool isDamaged = false;
    if (spAppDatabase && std::ranges::all_of(sPendingRows, store) && spAppDatabase->commitTransaction()) {
        sPendingRows.clear();
    } else if (spAppDatabase) {
        isDamaged = spAppDatabase->isDamaged();
        spAppDatabase->rollbackTransaction();
    }
    static bool isFull = false;
    const bool wasFull = std::exchange(isFull, !sPendingRows.empty() && !isDamaged);
    if (isFull && !wasFull) warnOfLowStorage();
}

// Recreates damaged tables, because a single damaged page would block all writes. The transaction is
// restarted, because it may already have read that page.
void DatabaseConnector::recreateDamagedTables() {
    spAppDatabase->rollbackTransaction();
    for (const auto& [row, text] : sPendingRows) {
        const char* const table = row.first.c_str();
        if (row.first != kIdentityTable && !spAppDatabase->isUndamaged(table))
            spAppDatabase->dropDamagedTable(table);
    }
    spAppDatabase->beginTransaction();
}

bool DatabaseConnector::store(const std::pair<const Row, std::string>& row) {
    const auto& [table, id] = row.first;
    const std::string& text = row.second;
    const auto content = cipher().encode(text);
    const std::string create =
        "CREATE TABLE IF NOT EXISTS " + table + " (id INTEGER PRIMARY KEY, content TEXT, hash TEXT)";
    const std::string replace = "REPLACE INTO " + table + " (id, content, hash) VALUES (%d, %s, %s)";
    std::optional<Database::QVDatabaseError> error;
    return content && spAppDatabase->executeFormattedQuery(error, create.c_str()) &&
           spAppDatabase->executeFormattedQuery(error, replace.c_str(), id, content->c_str(),
                                                getHashString(text).c_str());
}

bool DatabaseConnector::mustReportDataLoss() {
    return !DatabaseConnector().readText(kLossTable, kLossRow).empty();
}

void DatabaseConnector::markDataLossReported() {
    DatabaseConnector().write(kLossTable, kLossRow, "");
}

std::string DatabaseConnector::getHashString(std::string_view text) {
    std::array<unsigned char, kDigestSize> digest{};
    EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_md5(), nullptr);
    std::string digits;
    for (const unsigned char byte : digest) digits += Data::QVURLEncode::char2hex(byte);
    return digits;
}
