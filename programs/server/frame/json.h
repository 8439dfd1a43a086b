// A JSON value: bodies, rows of the state, master data. Nothing here is a template, so that a handler's
// source compiles quickly; only json.cpp sees the library that reads and writes the text.
//
//     Json reply{{"user", {{"level", 3}, {"nickname", name}}}, {"units", Json::Array{}}};
//     reply["user"]["level"].integer();
#pragma once

#include <cstdint>
#include <initializer_list>
#include <iosfwd>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace server {

class Json {
public:
    struct Member;
    using Array = std::vector<Json>;
    using Object = std::vector<std::pair<std::string, Json>>;  // in the order in which keys were set

    Json();  // null
    Json(bool flag);
    Json(int number);
    Json(std::int64_t number);
    Json(double number);
    Json(const char* text);
    Json(std::string_view text);
    Json(std::string text);
    Json(Array items);
    Json(Object members);
    Json(std::initializer_list<Member> members);
    Json(const Json&);
    Json(Json&&) noexcept;
    Json& operator=(const Json&);
    Json& operator=(Json&&) noexcept;
    ~Json();

    // Nothing for a text that is no JSON or is nested absurdly deep. Of a doubled key the last counts.
    static std::optional<Json> parse(std::string_view text);
    std::string dump() const;

    bool isNull() const;
    bool isBoolean() const;
    bool isInteger() const;
    bool isNumber() const;
    bool isString() const;
    bool isArray() const;
    bool isObject() const;

    // A value of another type reads as false, 0 or empty, and a missing member or item as null.
    bool flag() const;
    std::int64_t integer() const;
    double real() const;
    const std::string& text() const;
    const Array& items() const;
    const Object& members() const;
    const Json& operator[](std::string_view key) const;
    const Json& operator[](std::size_t index) const;
    bool has(std::string_view key) const;

    // Each makes an object, or an array, of what was none.
    Json& set(std::string_view key, Json value);
    Json& add(Json item);
    // Member by member, into objects too; a null in the patch removes its key.
    Json& merge(const Json& patch);

    bool operator==(const Json& other) const;

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, Array, Object> value_;
};

struct Json::Member {
    std::string_view key;
    Json value;
};

std::ostream& operator<<(std::ostream& out, const Json& json);

}  // namespace server
