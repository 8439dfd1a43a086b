#include "client/base/json_writer.h"

JsonWriter::JsonWriter(Layout layout) {
    generator_.init(layout == kIndented);
    generator_.openObject();
}

JsonWriter& JsonWriter::addNull(const char* key) {
    generator_.addKey(key);
    generator_.addValue();
    return *this;
}

std::string JsonWriter::text() {
    generator_.closeObject();
    const char* text = nullptr;
    std::size_t length = 0;
    generator_.getBuffer(&text, &length);
    return text ? std::string(text, length) : std::string();
}

void JsonWriter::writeText(const std::string& text) {
    // The generator rejects invalid UTF-8. Write an empty string instead, because a key without a value would
    // corrupt everything after it.
    if (generator_.addValue(text.c_str()) != 0) generator_.addValue("");
}
