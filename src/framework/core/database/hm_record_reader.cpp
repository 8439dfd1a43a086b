#include "framework/core/database/hm_record_reader.h"

#include <sqlite3.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>
#include <utility>

#include "framework/core/database/hm_database.h"

namespace hmdb {

namespace {

constexpr int stepAttempts = 5;
constexpr std::chrono::microseconds pauseBetweenAttempts{20};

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

HMRecordReader::HMRecordReader(sqlite3_stmt*& statement) : m_statement(std::exchange(statement, nullptr)) {
    const int count = sqlite3_column_count(m_statement);
    m_columnNames.reserve(count);
    for (int column = 0; column < count; ++column) {
        const char* const name = sqlite3_column_name(m_statement, column);
        std::string text = name ? name : "";
        // Of equal names the first one counts: the others get one that nobody asks for.
        if (std::find(m_columnNames.begin(), m_columnNames.end(), text) != m_columnNames.end())
            text.assign(1, '\1');
        m_columnNames.push_back(std::move(text));
    }
}

HMRecordReader::~HMRecordReader() {
    if (m_database) m_database->m_readers.erase(this);
    finalize();
}

void HMRecordReader::finalize() {
    sqlite3_finalize(std::exchange(m_statement, nullptr));
    m_database = nullptr;
}

bool HMRecordReader::next(HMError*& error) {
    error = nullptr;
    int code = m_statement ? SQLITE_OK : SQLITE_MISUSE;
    for (int attempt = 0; m_statement && attempt < stepAttempts; ++attempt) {
        code = sqlite3_step(m_statement);
        if (code == SQLITE_ROW) {
            m_begun = true;
            return true;
        }
        if (code == SQLITE_DONE) return false;
        // Only a lock goes away by itself. Anything else, tried again, could do half of the work twice, and a
        // reader that has begun would start again at its first row.
        if (m_begun || (code != SQLITE_BUSY && code != SQLITE_LOCKED)) break;
        std::this_thread::sleep_for(pauseBetweenAttempts);
    }
    error = new HMError(code, messageOf(code));
    return false;
}

int HMRecordReader::columnOf(const char* name) const {
    const int count = static_cast<int>(m_columnNames.size());
    // Rows are mostly read from left to right, so the column after the last one found comes first.
    for (int tried = 0, column = m_likelyColumn; tried < count; ++tried, ++column) {
        if (column >= count) column = 0;
        if (std::strcmp(m_columnNames[column].c_str(), name) != 0) continue;
        m_likelyColumn = column + 1;
        return column;
    }
    return -1;
}

bool HMRecordReader::isNull(int column) const {
    return sqlite3_column_type(m_statement, column) == SQLITE_NULL;
}

bool HMRecordReader::isNull(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 && isNull(column);
}

int HMRecordReader::intValue(int column) const {
    return sqlite3_column_int(m_statement, column);
}

int HMRecordReader::intValue(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 ? intValue(column) : 0;
}

double HMRecordReader::doubleValue(int column) const {
    return sqlite3_column_double(m_statement, column);
}

double HMRecordReader::doubleValue(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 ? doubleValue(column) : 0.0;
}

const char* HMRecordReader::textValue(int column) const {
    return reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
}

const char* HMRecordReader::textValue(const char* name) const {
    const int column = columnOf(name);
    return column >= 0 ? textValue(column) : nullptr;
}

}  // namespace hmdb
