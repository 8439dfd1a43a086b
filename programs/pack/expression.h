// Named values, and the expressions between braces that use them (the form: README.md).
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "pack/words.h"

namespace pack {

class Dictionary;

using Values = std::map<std::string, std::string, std::less<>>;
// The size of the picture with that name, if there is one.
using PictureSizes = std::function<std::optional<Size>(const std::string& name)>;

// What one drawing knows.
struct Scope {
    Values own;
    const Values* shared = nullptr;
    const PictureSizes* pictureSizes = nullptr;
    const Dictionary* dictionary = nullptr;  // while the Thai is made

    const std::string* find(std::string_view name) const;
};

// The text with every {expression} replaced by its value.
std::string fillIn(std::string_view text, const Scope& scope);
bool isConditionTrue(std::string_view condition, const Scope& scope);

// A text or a number. A text that reads as a number serves as one, but keeps its spelling.
class Value {
public:
    Value(double number = 0) : number_(number) {}
    Value(std::string text) : text_(std::move(text)), number_(toNumber(*text_)) {}

    bool isNumber() const { return number_.has_value(); }
    bool isTrue() const { return number_ ? *number_ != 0 : !text_->empty(); }
    double number() const;
    std::string text() const { return text_ ? *text_ : toText(*number_); }

private:
    std::optional<std::string> text_;
    std::optional<double> number_;
};

// One of the functions that expressions know (expression_functions.cpp).
Value callFunction(std::string_view name, std::span<const Value> arguments, const Scope& scope);

}  // namespace pack
