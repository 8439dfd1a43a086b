#include "framework/core/database/hm_database.h"

#include <sqlite3.h>

#include <memory>
#include <thread>
#include <utility>

#include "framework/core/database/scrambled_files.h"
#include "framework/core/platform/result.h"

namespace hmdb {

namespace {

constexpr int kPreparationFailed = -1;  // error code for failures before the statement runs

using Statement = std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)>;

// True if "%" followed by this character is a placeholder for a value.
bool isMarker(char c) {
    return c == 'd' || c == 'f' || c == 's';
}

std::string withPlaceholders(const char* format) {
    std::string sql;
    for (; *format; ++format) {
        if (*format != '%') {
            sql += *format;
        } else if (format[1]) {
            ++format;
            sql += isMarker(*format) ? '?' : *format;
        }
    }
    return sql;
}

bool runToEnd(std::unique_ptr<HMRecordReader> reader, HMError*& error) {
    while (reader->next(error)) {
    }
    return !error;
}

bool reportError(HMError*& error, const char* message) {
    error = new HMError(kPreparationFailed, message);
    return false;
}

}  // namespace

HMDatabase::HMDatabase(const char* path, int mode, const char* module)
    : path_(path),
      module_(module ? module : ""),
      flags_((mode & kReadWrite ? SQLITE_OPEN_READWRITE : SQLITE_OPEN_READONLY) |
             (mode & kCreate ? SQLITE_OPEN_CREATE : 0)) {}

HMDatabase::~HMDatabase() {
    close();
}

bool HMDatabase::open() {
    if (connection_) return true;
    if (HK_detect_hm40_header(path_.c_str()) && tamselBase::succeeded(HK_is_usable_hm40()))
        module_ = "HM40v1";
    if (module_.empty()) module_ = "unix";
    if (sqlite3_open_v2(path_.c_str(), &connection_, flags_, module_.c_str()) == SQLITE_OK) return true;
    sqlite3_close(std::exchange(connection_, nullptr));
    return false;
}

bool HMDatabase::close() {
    if (!connection_) return true;
    for (HMRecordReader* const reader : readers_) reader->finalize();
    readers_.clear();
    while (sqlite3_stmt* const statement = sqlite3_next_stmt(connection_, nullptr))
        sqlite3_finalize(statement);
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        if (sqlite3_close(connection_) == SQLITE_OK) {
            connection_ = nullptr;
            return true;
        }
        std::this_thread::sleep_for(kPauseBetweenAttempts);
    }
    return false;
}

bool HMDatabase::isDamaged() const {
    const int code = connection_ ? sqlite3_errcode(connection_) : SQLITE_OK;
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
}

HMRecordReader* HMDatabase::makeReader(sqlite3_stmt*& statement) {
    auto* reader = new HMRecordReader(statement);
    reader->database_ = this;
    readers_.insert(reader);
    return reader;
}

bool HMDatabase::executeFormattedQueryForRead(HMError*& error, HMRecordReader*& reader, const char* format,
                                              ...) {
    va_list arguments;
    va_start(arguments, format);
    const bool result = executeFormattedQueryForRead(error, reader, format, arguments);
    va_end(arguments);
    return result;
}

bool HMDatabase::executeFormattedQueryForRead(HMError*& error, HMRecordReader*& reader, const char* format,
                                              va_list arguments) {
    error = nullptr;
    reader = nullptr;
    sqlite3_stmt* built = nullptr;
    if (!buildStatement(error, built, withPlaceholders(format).c_str()))
        return reportError(error, "build statement error!");
    Statement statement(built, sqlite3_finalize);

    int bound = 0;
    for (const char* at = format; at[0] && at[1]; ++at) {
        if (*at != '%') continue;
        const char marker = *++at;
        bool done = true;
        if (marker == 's')
            done = bindParameterValue(error, built, marker, bound, va_arg(arguments, const char*));
        if (marker == 'f') done = bindParameterValue(error, built, marker, bound, va_arg(arguments, double));
        if (marker == 'd') done = bindParameterValue(error, built, marker, bound, va_arg(arguments, int));
        if (!done) return reportError(error, "bind parameters error!");
    }
    if (bound != sqlite3_bind_parameter_count(built))
        return reportError(error, "bind parameters error! parameter count mismatch");
    (void)statement.release();
    reader = makeReader(built);
    return true;
}

bool HMDatabase::queryWithValues(HMError*& error, HMRecordReader*& reader, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const bool result = executeFormattedQueryForRead(error, reader, format, arguments);
    va_end(arguments);
    return result;
}

bool HMDatabase::executeFormattedQuery(HMError*& error, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    HMRecordReader* made = nullptr;
    const bool ready = executeFormattedQueryForRead(error, made, format, arguments);
    va_end(arguments);
    return ready && runToEnd(std::unique_ptr<HMRecordReader>(made), error);
}

bool HMDatabase::executeQuery(HMError*& error, const char* sql) {
    error = nullptr;
    sqlite3_stmt* statement = nullptr;
    return buildStatement(error, statement, sql) &&
           runToEnd(std::unique_ptr<HMRecordReader>(makeReader(statement)), error);
}

bool HMDatabase::buildStatement(HMError*&, sqlite3_stmt*& statement, const char* sql) {
    statement = nullptr;
    if (!connection_) return false;
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        // If the text contains no statement, SQLite reports success and returns a null statement. Treat this
        // as a failure.
        if (sqlite3_prepare_v2(connection_, sql, -1, &statement, nullptr) == SQLITE_OK)
            return statement != nullptr;
        std::this_thread::sleep_for(kPauseBetweenAttempts);
    }
    return false;
}

bool HMDatabase::isTransactionOpen() const {
    return connection_ && !sqlite3_get_autocommit(connection_);
}

bool HMDatabase::runTransactionStatement(const char* sql) {
    HMError* error = nullptr;
    const bool done = executeQuery(error, sql);
    delete error;
    return done;
}

bool HMDatabase::beginTransaction() {
    return !isTransactionOpen() && runTransactionStatement("BEGIN EXCLUSIVE TRANSACTION");
}

bool HMDatabase::commitTransaction() {
    return isTransactionOpen() && runTransactionStatement("COMMIT TRANSACTION");
}

bool HMDatabase::rollbackTransaction() {
    return isTransactionOpen() && runTransactionStatement("ROLLBACK TRANSACTION");
}

bool HMDatabase::bindParameterValue(HMError*&, sqlite3_stmt*&, int, int&) {
    return true;
}

bool HMDatabase::bindParameterValue(HMError*&, sqlite3_stmt*& statement, int, int& index, double value) {
    return sqlite3_bind_double(statement, ++index, value) == SQLITE_OK;
}

bool HMDatabase::bindParameterValue(HMError*&, sqlite3_stmt*& statement, int, int& index, int value) {
    return sqlite3_bind_int(statement, ++index, value) == SQLITE_OK;
}

bool HMDatabase::bindParameterValue(HMError*&, sqlite3_stmt*& statement, int, int& index, const char* value) {
    return sqlite3_bind_text(statement, ++index, value, -1, SQLITE_TRANSIENT) == SQLITE_OK;
}

bool HMDatabase::bindParameterValue(HMError*&, sqlite3_stmt*& statement, int, int& index,
                                    const std::string& value) {
    return sqlite3_bind_text(statement, ++index, value.data(), static_cast<int>(value.size()),
                             SQLITE_TRANSIENT) == SQLITE_OK;
}

}  // namespace hmdb
