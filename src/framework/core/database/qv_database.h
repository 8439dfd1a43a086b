// HMDatabase with errors and readers that own themselves; the client's local rows go through it. The markers
// %d, %f and %s of a format become bound parameters. One thread at a time.
#pragma once

#include <memory>
#include <optional>

#include "framework/core/database/hm_database.h"

namespace tamselBase::Database {

using QVDatabaseError = hmdb::HMError;

class QVRecordReader {
public:
    explicit QVRecordReader(hmdb::HMRecordReader* owned) : reader_(owned) {}

    // False at the end, and after a failure, which leaves an error.
    bool next(std::optional<QVDatabaseError>& error);
    int intValue(const char* column) const { return reader_->intValue(column); }
    double doubleValue(const char* column) const { return reader_->doubleValue(column); }
    bool isNull(const char* column) const { return reader_->isNull(column); }
    // Empty for NULL and for an unknown column.
    std::string textValue(const char* column) const;

private:
    std::unique_ptr<hmdb::HMRecordReader> reader_;
};

class QVDatabase {
public:
    // Arguments as those of HMDatabase. Opens nothing yet; closes when destroyed.
    QVDatabase(const char* path, int mode, const char* module) : database_(path, mode, module) {}
    virtual ~QVDatabase() = default;

    bool open() { return database_.open(); }
    bool isDamaged() const { return database_.isDamaged(); }
    bool beginTransaction() { return database_.beginTransaction(); }
    bool commitTransaction() { return database_.commitTransaction(); }
    bool rollbackTransaction() { return database_.rollbackTransaction(); }

    // Whether it can be read whole. A table that isn't there yet has no damage. Not within a transaction: one
    // that has met a damaged page commits nothing more.
    bool isUndamaged(const char* table);
    // Drops it without a look at its pages, which stay behind unused.
    void dropDamagedTable(const char* table);

    // True with a reader that stands before the first row, or false with an error.
    bool executeFormattedQueryForRead(std::optional<QVDatabaseError>& error,
                                      std::optional<QVRecordReader>& reader, const char* format, ...);
    // For statements without rows.
    bool executeFormattedQuery(std::optional<QVDatabaseError>& error, const char* format, ...);

private:
    std::optional<QVRecordReader> query(std::optional<QVDatabaseError>& error, const char* format,
                                        va_list arguments);

    hmdb::HMDatabase database_;
};

// One of the game's own files, for reading and writing; made when missing.
struct GameDatabase {
    std::unique_ptr<QVDatabase> database;  // null when it can't be opened
    bool wasReplaced = false;              // it was damaged, and an empty one has taken its place
};
// The file counts as damaged when it is no database, or when this table can't be read whole; not when it is
// only locked. It is kept beside the new one, since something may still be read from it by hand.
GameDatabase openGameDatabase(const std::string& path, const char* table);

}  // namespace tamselBase::Database
