#include "framework/core/database/hm_record_reader.h"

#include <sqlite3.h>

#include <algorithm>
#include <cstring>
#include <thread>
#include <utility>

#include "framework/core/database/hm_database.h"

namespace hmdb {

namespace {

const char* messageOf(int code) {
    switch (code) {
        case SQLITE_ERROR:
            return "SQL error or missing database";
        case SQLITE_BUSY:
            return "The database file is locked";
        case SQLITE_LOCKED:
            return "A table in the database is locked";
        case SQLITE_MISUSE:
            return "Library used incorrectly";
        default:
            return "Please refer to the error code(SQLITE result code) for more information.";
    }
}

}  // namespace

HMRecordReader::HMRecordReader(sqlite3_stmt*& statement) : statement_(std::exchange(statement, nullptr)) {
    const int count = sqlite3_column_count(statement_);
    columnNames_.reserve(count);
    for (int column = 0; column < count; ++column) {
        const char* const name = sqlite3_column_name(statement_, column);
        std::string text = name ? name : "";
        // If several columns have the same name, only the first one can be looked up by name. Give the others
        // a dummy name.
        if (std::find(columnNames_.begin(), columnNames_.end(), text) != columnNames_.end())
            text.assign(1, '\1');
        columnNames_.push_back(std::move(text));
    }
}

HMRecordReader::~HMRecordReader() {
    if (database_) database_->readers_.erase(this);
    finalize();
}

void HMRecordReader::finalize() {
    sqlite3_finalize(std::exchange(statement_, nullptr));
    database_ = nullptr;
}

bool HMRecordReader::next(HMError*& error) {
    error = nullptr;
    if (isFinished_) return false;
    int code = statement_ ? SQLITE_OK : SQLITE_MISUSE;
    for (int attempt = 0; statement_ && attempt < HMDatabase::kAttempts; ++attempt) {
        code = sqlite3_step(statement_);
        if (code == SQLITE_ROW) {
            hasReturnedRow_ = true;
            return true;
        }
        isFinished_ = hasReturnedRow_ || (code != SQLITE_BUSY && code != SQLITE_LOCKED);
        if (code == SQLITE_DONE) return false;
        // Retry only if the database was locked and no row has been returned yet. Otherwise, changes could be
        // applied twice, or rows returned again.
        if (isFinished_) break;
        std::this_thread::sleep_for(HMDatabase::kPauseBetweenAttempts);
    }
    error = new HMError(code, messageOf(code));
    return false;
}

int HMRecordReader::columnOf(const char* name) const {
    const int count = static_cast<int>(columnNames_.size());
    // Columns are usually read from left to right, so start after the last match.
    for (int tried = 0, column = nextColumn_; tried < count; ++tried, ++column) {
        if (column >= count) column = 0;
        if (std::strcmp(columnNames_[column].c_str(), name) != 0) continue;
        nextColumn_ = column + 1;
        return column;
    }
    return -1;
}

bool HMRecordReader::isNull(int column) const {
    return sqlite3_column_type(statement_, column) == SQLITE_NULL;
}

bool HMRecordReader::isNull(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 && isNull(column);
}

int HMRecordReader::intValue(int column) const {
    return sqlite3_column_int(statement_, column);
}

int HMRecordReader::intValue(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 ? intValue(column) : 0;
}

double HMRecordReader::doubleValue(int column) const {
    return sqlite3_column_double(statement_, column);
}

double HMRecordReader::doubleValue(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 ? doubleValue(column) : 0.0;
}

const char* HMRecordReader::textValue(int column) const {
    return reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
}

const char* HMRecordReader::textValue(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 ? textValue(column) : nullptr;
}

}  // namespace hmdb
