// The only door to the player's local database. Each record is one row of a small table: its number, its text
// enciphered under the database key, and the digest of the plain text. A connector stands on the stack for
// one operation; the file is open while any lives. One thread at a time.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "client/base/json.h"

namespace tamselBase::Database {
class QVDatabase;
}

class DatabaseConnector {
public:
    DatabaseConnector();
    // The last one commits what was begun.
    ~DatabaseConnector();
    DatabaseConnector(const DatabaseConnector&) = delete;
    DatabaseConnector& operator=(const DatabaseConnector&) = delete;

    // `table` becomes part of a statement: constants only.
    // Leaves `out` alone when nothing is stored. False, with `out` emptied, for a row that was tampered with.
    bool read(const char* table, int id, std::string& out);
    // These two take a spoilt row for a missing one: the text is empty, the document null.
    std::string readText(const char* table, int id);
    JSON::Document readJSON(const char* table, int id) { return JSON::parse(readText(table, id)); }
    // Makes the table when needed, also in place of a damaged one, whose other rows are lost then. A
    // transaction of its own unless one was begun. On a full disk the row is kept in mind, where every read
    // finds it, until a later transaction can write it, and the player is warned.
    void write(const char* table, int id, std::string_view text);

    void begin();
    void commit();
    bool isTransaction() const { return sTransaction; }

    // An empty file has taken the place of a damaged one, and the player hasn't been told yet. Outlasts the
    // run.
    static bool mustReportDataLoss();
    static void markDataLossReported();

    // MD5, in lowercase hexadecimal digits.
    static std::string getHashString(std::string_view text);

private:
    using Row = std::pair<std::string, int>;  // table and id

    void openFile();
    static void recreateDamagedTables();
    static bool store(const std::pair<const Row, std::string>& row);

    static std::unique_ptr<tamselBase::Database::QVDatabase> spAppDatabase;  // null while closed
    static std::map<Row, std::string> sPendingRows;
    static bool sTransaction;
    static int sConnectorCount;
};
