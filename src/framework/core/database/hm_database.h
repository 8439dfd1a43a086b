// One connection to one SQLite file: the player's local database and the shop's open purchases. Values go
// into a statement through the markers %d, %f and %s and never become part of its text:
//
//     database.executeFormattedQuery(error, "INSERT INTO items VALUES (%d, %s)", id, name);
//
// A database belongs to one thread at a time.
#pragma once

#include <chrono>
#include <cstdarg>
#include <string>
#include <type_traits>
#include <unordered_set>

#include "framework/core/database/hm_error.h"
#include "framework/core/database/hm_record_reader.h"

struct sqlite3;

namespace hmdb {

class HMDatabase {
public:
    static constexpr int kReadWrite = 1;
    static constexpr int kCreate = 2;  // only together with kReadWrite

    // A null module is SQLite's own. Opens nothing yet.
    HMDatabase(const char* path, int mode, const char* module);
    ~HMDatabase();
    HMDatabase(const HMDatabase&) = delete;
    HMDatabase& operator=(const HMDatabase&) = delete;

    // May be tried again after a failure.
    bool open();
    bool close();
    // The last statement failed because the file is corrupt or no database, and not for a passing reason.
    bool isDamaged() const;

    // Hands over a reader that stands before the first row.
    bool executeFormattedQueryForRead(HMError*& error, HMRecordReader*& reader, const char* format, ...);
    bool executeFormattedQueryForRead(HMError*& error, HMRecordReader*& reader, const char* format,
                                      va_list arguments);
    // A single 0 would convert to a va_list.
    template <class Value>
    requires std::is_arithmetic_v<Value> || std::is_null_pointer_v<Value>
    bool executeFormattedQueryForRead(HMError*& error, HMRecordReader*& reader, const char* format,
                                      Value value) {
        return queryWithValues(error, reader, format, value);
    }
    // For statements without rows. False when any step of it failed.
    bool executeFormattedQuery(HMError*& error, const char* format, ...);

    // False when the statement failed, and when a transaction is already, or not, open. SQLite itself may
    // end a transaction after an error; a commit that failed leaves it open when SQLite does.
    bool beginTransaction();
    bool commitTransaction();
    bool rollbackTransaction();

    // One statement without parameters, run to its end.
    bool executeQuery(HMError*& error, const char* sql);
    bool buildStatement(HMError*& error, sqlite3_stmt*& statement, const char* sql);

    // Bind at the position after index and count it up.
    bool bindParameterValue(HMError*& error, sqlite3_stmt*& statement, int marker, int& index);
    bool bindParameterValue(HMError*& error, sqlite3_stmt*& statement, int marker, int& index, double value);
    bool bindParameterValue(HMError*& error, sqlite3_stmt*& statement, int marker, int& index, int value);
    // Null binds NULL.
    bool bindParameterValue(HMError*& error, sqlite3_stmt*& statement, int marker, int& index,
                            const char* value);
    bool bindParameterValue(HMError*& error, sqlite3_stmt*& statement, int marker, int& index,
                            const std::string& value);

private:
    friend class HMRecordReader;

    // A busy file fails soon instead of holding up the game.
    static constexpr int kAttempts = 5;
    static constexpr std::chrono::microseconds kPauseBetweenAttempts{20};

    bool queryWithValues(HMError*& error, HMRecordReader*& reader, const char* format, ...);
    bool isTransactionOpen() const;
    bool runTransactionStatement(const char* sql);
    HMRecordReader* makeReader(sqlite3_stmt*& statement);

    std::string path_;
    sqlite3* connection_ = nullptr;
    std::string module_;
    int flags_;
    std::unordered_set<HMRecordReader*> readers_;  // alive and not owned; close ends their statements
};

}  // namespace hmdb
