// What the readers of a skill file's effects, enchantments and animations share.
#pragma once

#include <vector>

#include "battle/rules/enchant_data.h"

namespace Battle::skillJson {

template <class Enum>
Enum getEnum(JSON::Value object, JSON::Path key, Enum otherwise = {}) {
    return static_cast<Enum>(JSON::getInteger32(object, key, static_cast<int>(otherwise)));
}

inline float getFloat(JSON::Value object, JSON::Path key, float otherwise = 0) {
    return static_cast<float>(JSON::getDouble(object, key, otherwise));
}

// An array of numbers, as floats or as an enumeration.
template <class Number>
std::vector<Number> getNumbers(JSON::Value object, JSON::Path key) {
    std::vector<Number> numbers;
    for (const JSON::Value number : JSON::elements(object, key)) {
        if constexpr (std::is_enum_v<Number>)
            numbers.push_back(static_cast<Number>(JSON::asInteger32(number)));
        else
            numbers.push_back(static_cast<Number>(JSON::asDouble(number)));
    }
    return numbers;
}

// The object under the first key, then those in the array under the second.
inline ConditionList getConditions(JSON::Value object, JSON::Path one = "condition",
                                   JSON::Path many = "conditions") {
    ConditionList conditions;
    if (const JSON::Value first = JSON::getObject(object, one)) conditions.emplace_back().mInit(first);
    for (const JSON::Value further : JSON::elements(object, many)) conditions.emplace_back().mInit(further);
    return conditions;
}

}  // namespace Battle::skillJson
