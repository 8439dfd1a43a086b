#include "server/frame/call.h"

#include <algorithm>

namespace server {

Field::Field(std::string name, Json value, bool hasTextNumbers)
    : name_(std::move(name)), value_(std::move(value)), hasTextNumbers_(hasTextNumbers) {}

Field Field::operator[](std::string_view key) const {
    if (!value_.isObject()) refuse();
    return {name_ + "." + std::string(key), value_[key]};
}

std::vector<Field> Field::items(std::size_t maximum) const {
    if (!value_.isArray() || value_.items().size() > maximum) refuse();
    std::vector<Field> items;
    for (const Json& item : value_.items()) items.emplace_back(name_, item);
    return items;
}

std::string Field::text(std::size_t maxCharacters) const {
    const auto beginsLetter = [](unsigned char byte) { return (byte & 0xC0) != 0x80; };
    if (!value_.isString() || std::size_t(std::ranges::count_if(value_.text(), beginsLetter)) > maxCharacters)
        refuse();
    return value_.text();
}

std::int64_t Field::integer(std::int64_t minimum, std::int64_t maximum) const {
    const Json given = number(hasTextNumbers_);
    if (!given.isInteger() || given.integer() < minimum || given.integer() > maximum) refuse();
    return given.integer();
}

double Field::real(double minimum, double maximum) const {
    const Json given = number(hasTextNumbers_);
    if (!given.isNumber() || given.real() < minimum || given.real() > maximum) refuse();
    return given.real();
}

bool Field::flag() const {
    if (!value_.isBoolean()) refuse();
    return value_.flag();
}

Id Field::id() const {
    const Json given = number(true);
    if (!given.isInteger() || given.integer() < 0) refuse();
    return given.integer();
}

Json Field::number(bool acceptsText) const {
    return acceptsText && value_.isString() ? Json::parse(value_.text()).value_or(Json()) : value_;
}

void Field::refuse() const {
    throw Refusal::withStatus(kBadRequest, "\"" + name_ + "\" is missing or out of range.");
}

Field Call::query(std::string_view name) const {
    const auto fields = fieldsOfQuery(request.query);
    const auto found = fields.find(name);
    return {std::string(name), found == fields.end() ? Json() : Json(found->second), true};
}

bool Call::isThai() const {
    return request.header("Locale") == "th" || body["lang"] == "th" ||
           fieldsOfQuery(request.query)["lang"] == "th";
}

std::string_view Call::localizedText(std::string_view english, std::string_view thai) const {
    return isThai() ? thai : english;
}

std::string_view Call::translate(const Json& english) const {
    return isThai() ? world.master.inThai(english) : english.text();
}

std::string_view Call::localizedTextOf(const Json& row, const std::string& column) const {
    const Json& thai = row[column + "_th"];
    return (isThai() && !thai.isNull() ? thai : row[column]).text();
}

Refusal Call::platformRefusal(std::string_view english, std::string_view thai) const {
    return {kOk,
            {{"message", "refused"},
             {"error", {{"message", localizedText(english, thai)}, {"message_th", thai}}}}};
}

}  // namespace server
