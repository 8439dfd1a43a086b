#include "engine/base/boxed.h"

#include <cmath>
#include <cstdlib>

namespace engine {

Array* Array::create() {
    return createWith<Array>([](Array&) { return true; });
}

Dictionary* Dictionary::create() {
    return createWith<Dictionary>([](Dictionary&) { return true; });
}

void Dictionary::setObject(Object* object, const std::string& key) {
    if (object)
        items_[key] = object;
    else
        removeObjectForKey(key);
}

Object* Dictionary::objectForKey(const std::string& key) const {
    const auto found = items_.find(key);
    return found == items_.end() ? nullptr : found->second.get();
}

std::string Dictionary::stringForKey(const std::string& key) const {
    Object* object = objectForKey(key);
    if (const auto* text = dynamic_cast<StringObject*>(object)) return text->value;
    if (const auto* number = dynamic_cast<IntegerObject*>(object)) return std::to_string(number->value);
    return "";
}

double Dictionary::numberForKey(const std::string& key) const {
    const std::string text = stringForKey(key);
    const double number = text == "true" ? 1 : std::strtod(text.c_str(), nullptr);
    return std::isfinite(number) ? number : 0;
}

}  // namespace engine
