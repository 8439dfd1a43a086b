// A JSON value, used for request and reply bodies, database rows and master data. The class has no templates,
// and only json.cpp includes the JSON library, so that the handlers compile quickly.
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
    using Object = std::vector<std::pair<std::string, Json>>;  // in insertion order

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

    // Returns std::nullopt if the text isn't valid JSON or is nested too deeply. If a key occurs more than
    // once, the last value is used.
    static std::optional<Json> parse(std::string_view text);
    std::string dump() const;

    bool isNull() const;
    bool isBoolean() const;
    bool isInteger() const;
    bool isNumber() const;
    bool isString() const;
    bool isArray() const;
    bool isObject() const;

    // These getters never fail. They return false, 0 or an empty value if the type is wrong, and null if a
    // member or an item is missing.
    bool flag() const;
    std::int64_t integer() const;
    double real() const;
    const std::string& text() const;
    const Array& items() const;
    const Object& members() const;
    const Json& operator[](std::string_view key) const;
    const Json& operator[](std::size_t index) const;
    bool has(std::string_view key) const;

    // `set` first replaces a value that isn't an object with an empty object. `add` first replaces a value
    // that isn't an array with an empty array.
    Json& set(std::string_view key, Json value);
    Json& add(Json item);
    // Applies a JSON merge patch: merges the members recursively, and removes each key whose value in the
    // patch is null.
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
