#include "framework/core/database/qv_database.h"

namespace tamselBase::Database {

namespace {

std::optional<QVDatabaseError> take(hmdb::HMError* made) {
    const std::unique_ptr<hmdb::HMError> error(made);
    return error ? std::optional(*error) : std::nullopt;
}

}  // namespace

bool QVRecordReader::next(std::optional<QVDatabaseError>& error) {
    hmdb::HMError* made = nullptr;
    const bool onRow = reader_->next(made);
    error = take(made);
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

std::optional<QVRecordReader> QVDatabase::query(std::optional<QVDatabaseError>& error, const char* format,
                                                va_list arguments) {
    hmdb::HMError* made = nullptr;
    hmdb::HMRecordReader* reader = nullptr;
    database_.executeFormattedQueryForRead(made, reader, format, arguments);
    error = take(made);
    return reader ? std::optional<QVRecordReader>(reader) : std::nullopt;
}

}  // namespace tamselBase::Database
