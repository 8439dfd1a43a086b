// The rows of one statement. Made by HMDatabase; the caller deletes it. A reader that outlives its
// database's close stays safe to use and has no more rows.
#pragma once

#include <string>
#include <vector>

#include "framework/core/database/hm_error.h"

struct sqlite3_stmt;

namespace hmdb {

class HMDatabase;

class HMRecordReader {
public:
    // Takes the statement over.
    explicit HMRecordReader(sqlite3_stmt*& statement);
    ~HMRecordReader();
    HMRecordReader(const HMRecordReader&) = delete;
    HMRecordReader& operator=(const HMRecordReader&) = delete;

    // Moves to the next row. False at the end, and after a failure, which leaves an error.
    bool next(HMError*& error);

    // Columns by index or by exact name. An unknown name gives false, 0, 0.0 or null.
    bool isNull(int column) const;
    bool isNull(const char* name) const;
    int intValue(int column) const;
    int intValue(const char* name) const;
    double doubleValue(int column) const;
    double doubleValue(const char* name) const;
    // Valid until the next row.
    const char* textValue(int column) const;
    const char* textValue(const char* name) const;

private:
    friend class HMDatabase;

    int columnOf(const char* name) const;  // -1 for an unknown name
    void finalize();

    sqlite3_stmt* statement_;
    std::vector<std::string> columnNames_;
    mutable int nextColumn_ = 0;
    HMDatabase* database_ = nullptr;  // while it is open and knows this reader
    bool hasReturnedRow_ = false;     // a row was delivered
    bool isFinished_ = false;         // one more step would run the statement again
};

}  // namespace hmdb
