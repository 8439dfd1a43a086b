#include "framework/core/database/qv_database.h"

#include <filesystem>

namespace tamselBase::Database {

namespace {

std::optional<QVDatabaseError> takeError(hmdb::HMError* made) {
    const std::unique_ptr<hmdb::HMError> error(made);
    return error ? std::optional(*error) : std::nullopt;
}

}  // namespace

bool QVRecordReader::next(std::optional<QVDatabaseError>& error) {
    hmdb::HMError* made = nullptr;
    const bool onRow = reader_->next(made);
    error = takeError(made);
    return onRow;
}

std::string QVRecordReader::textValue(const char* column) const {
    const char* const text = reader_->textValue(column);
    return text ? text : "";
}

bool QVDatabase::executeFormattedQueryForRead(std::optional<QVDatabaseError>& error,
                                              std::optional<QVRecordReader>& reader, const char* format,
                                              ...) {
    va_list arguments;
    va_start(arguments, format);
    reader = query(error, format, arguments);
    va_end(arguments);
    return reader.has_value();
}

bool QVDatabase::executeFormattedQuery(std::optional<QVDatabaseError>& error, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::optional<QVRecordReader> reader = query(error, format, arguments);
    va_end(arguments);
    while (reader && reader->next(error)) continue;
    return reader && !error;
}

bool QVDatabase::isUndamaged(const char* table) {
    const std::string check = std::string("PRAGMA quick_check(") + table + ")";
    std::optional<QVDatabaseError> error;
    std::optional<QVRecordReader> finding;
    if (!executeFormattedQueryForRead(error, finding, check.c_str()) || !finding->next(error))
        return !isDamaged();
    return finding->textValue("quick_check") == "ok";
}

void QVDatabase::dropDamagedTable(const char* table) {
    std::optional<QVDatabaseError> error;
    executeFormattedQuery(error, "PRAGMA writable_schema = ON");
    executeFormattedQuery(error, "DELETE FROM sqlite_master WHERE tbl_name = %s", table);
    executeFormattedQuery(error, "PRAGMA writable_schema = RESET");
}

std::optional<QVRecordReader> QVDatabase::query(std::optional<QVDatabaseError>& error, const char* format,
                                                va_list arguments) {
    hmdb::HMError* made = nullptr;
    hmdb::HMRecordReader* reader = nullptr;
    database_.executeFormattedQueryForRead(made, reader, format, arguments);
    error = takeError(made);
    return reader ? std::optional<QVRecordReader>(reader) : std::nullopt;
}

// ---- The game's own files

namespace {

std::unique_ptr<QVDatabase> connect(const std::string& path) {
    auto database = std::make_unique<QVDatabase>(
        path.c_str(), hmdb::HMDatabase::kReadWrite | hmdb::HMDatabase::kCreate, nullptr);
    return database->open() ? std::move(database) : nullptr;
}

bool renameDamagedFile(const std::string& path) {
    std::error_code error;
    std::string aside = path + ".broken";
    for (int number = 2; std::filesystem::exists(aside, error); ++number)
        aside = path + ".broken-" + std::to_string(number);
    std::filesystem::rename(path, aside, error);
    return !error;
}

}  // namespace

GameDatabase openGameDatabase(const std::string& path, const char* table) {
    std::unique_ptr<QVDatabase> database = connect(path);
    if (!database || database->isUndamaged(table)) return {std::move(database)};
    database.reset();
    if (!renameDamagedFile(path)) return {};
    return {connect(path), true};
}

}  // namespace tamselBase::Database
