// The server's state: one SQLite file. A row comes as a JSON object with the names of its columns, so that a
// SELECT can have the shape of the reply. Columns declared BOOLEAN come as flags, JSON_TEXT as what they
// hold.
//
//     const Json unit = db.row("SELECT id, level, favorite FROM units WHERE id = ?", {id});
//
// Failures are thrown as std::runtime_error. Belongs to whoever holds the service's lock.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

#include "server/frame/json.h"

struct sqlite3;
struct sqlite3_stmt;

namespace server {

class Database {
public:
    // The file can't be written just now: the disk is full, another program holds it.
    struct Unavailable : std::runtime_error {
        using runtime_error::runtime_error;
    };

    explicit Database(const std::filesystem::path& file);

    // Makes what the CREATE statements describe and the file lacks: tables, indexes, and columns of tables
    // that it has. So a column that is added later needs a default.
    void extend(const std::string& schema);

    // Each "?" takes a value; "?1" takes the first one again.
    Json::Array rows(std::string_view sql, const Json::Array& values = {});
    Json row(std::string_view sql, const Json::Array& values = {});    // the first, or null
    Json value(std::string_view sql, const Json::Array& values = {});  // its first column, or null
    Json::Array column(std::string_view sql, const Json::Array& values = {});
    bool has(std::string_view sql, const Json::Array& values = {}) { return !row(sql, values).isNull(); }
    // The number of rows that it changed.
    int run(std::string_view sql, const Json::Array& values = {});
    // The id of the new row. The table's name and the keys become SQL: never take them from a request.
    std::int64_t insert(std::string_view table, const Json& row);

    // All or nothing: undone unless committed.
    class Transaction {
    public:
        explicit Transaction(Database& db) : db_(db) { db_.run("BEGIN"); }
        ~Transaction();
        Transaction(const Transaction&) = delete;
        Transaction& operator=(const Transaction&) = delete;

        void commit() { db_.run("COMMIT"); }

    private:
        Database& db_;
    };

private:
    struct Close {
        void operator()(sqlite3* connection) const;
        void operator()(sqlite3_stmt* statement) const;
    };

    sqlite3_stmt* prepared(std::string_view sql);
    void runScript(const std::string& sql);
    void check(int result) const;

    std::unique_ptr<sqlite3, Close> connection_;
    std::map<std::string, std::unique_ptr<sqlite3_stmt, Close>, std::less<>> statements_;
};

}  // namespace server
