// Writes one JSON object, member by member. Used for request bodies and for rows of the local database.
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

    // Adds a member. The value can be a number, a bool, a string, a function that fills a JsonWriter&
    // (written as an object), or a range of any of these (written as an array).
    template <class Value>
    JsonWriter& add(const char* key, const Value& value) {
        generator_.addKey(key);
        write(value);
        return *this;
    }

    JsonWriter& addNull(const char* key);

    // Closes the object and returns the JSON text.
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
