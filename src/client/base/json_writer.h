// Writes one JSON object, member by member, with the framework's generator: request bodies and stored rows.
//
//     const std::string body = JsonWriter().add("uuid", uuid).add("card_ids", ids).text();
#pragma once

#include <concepts>
#include <ranges>
#include <string>
#include <string_view>

#include "framework/core/data/json.h"

class JsonWriter {
public:
    enum Layout { kCompact, kIndented };

    explicit JsonWriter(Layout layout = kCompact);

    // A number, a flag, a text, a function that fills a JsonWriter& (an object), or a range of any of these.
    template <class Value>
    JsonWriter& add(const char* key, const Value& value) {
        generator_.addKey(key);
        write(value);
        return *this;
    }

    JsonWriter& addNull(const char* key);

    // Ends the object.
    std::string text();

private:
    template <class Value>
    void write(const Value& value) {
        if constexpr (std::convertible_to<Value, std::string_view>) {
            writeText(std::string(value));
        } else if constexpr (std::invocable<const Value&, JsonWriter&>) {
            generator_.openObject();
            value(*this);
            generator_.closeObject();
        } else if constexpr (std::ranges::range<Value>) {
            generator_.openArray();
            for (const auto& element : value) write(element);
            generator_.closeArray();
        } else {
            generator_.addValue(value);
        }
    }
    void writeText(const std::string& text);

    tamselBase::Data::yajlJson::Generator generator_;
};
