// One request as its handler sees it: who asks, and what. Whatever comes from outside is read through a
// Field, which refuses a missing value, another type and a number out of range with status 400.
//
//     const Id unit = call.path("unit").id();
//     const std::string name = call["profile"]["nickname"].text(12);
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "server/frame/refusal.h"
#include "server/frame/world.h"

namespace server {

class Field {
public:
    // `hasTextNumbers`: of a path or a query, where numbers come as text.
    Field(std::string name, Json value, bool hasTextNumbers = false);

    bool hasValue() const { return !value_.isNull(); }
    Field operator[](std::string_view key) const;
    std::vector<Field> items(std::size_t maximum) const;

    std::string text(std::size_t maxCharacters) const;
    std::int64_t integer(std::int64_t minimum, std::int64_t maximum) const;
    double real(double minimum, double maximum) const;
    bool flag() const;
    // 0 or more, as a number or as its plain decimal text.
    Id id() const;

private:
    [[noreturn]] void refuse() const;
    Json number(bool acceptsText) const;

    std::string name_;
    Json value_;
    bool hasTextNumbers_;
};

struct Call {
    Field operator[](std::string_view key) const { return {std::string(key), body[key]}; }
    // What stands in the place of "{name}" in the route's path.
    Field path(std::string_view name) const { return {std::string(name), pathParameters[name], true}; }
    Field query(std::string_view name) const;

    bool isThai() const;
    // In the player's language: the code's own words,
    std::string_view localizedText(std::string_view english, std::string_view thai) const;
    // those of the content,
    std::string_view translate(const Json& english) const;
    // and those that a row of the state keeps, with their Thai in the column that ends in "_th".
    std::string_view localizedTextOf(const Json& row, const std::string& column) const;
    // The publisher's platform says no with status 200, and in both languages.
    Refusal platformRefusal(std::string_view english, std::string_view thai) const;
    // On the host that was asked; the path begins with "/".
    std::string urlHere(std::string_view path) const { return "https://" + request.host + std::string(path); }

    World& world;
    Database& db;  // the world's
    const Request& request;
    Id player;  // 0 without a live session
    Json pathParameters, body;
};

}  // namespace server
