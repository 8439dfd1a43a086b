// Order of keys in the framework's maps (CacheMap): a negative number, 0 or a positive number as the first
// key sorts before, equal to or after the second. Texts compare as unsigned bytes, a shorter one before its
// longer continuation.
#pragma once

#include <string>
#include <string_view>
#include <utility>

namespace boost {

template <class K>
struct Comparer {
    int operator()(const K& a, const K& b) const { return a < b ? -1 : b < a ? 1 : 0; }
};

template <>
struct Comparer<std::string> {
    int operator()(std::string_view a, std::string_view b) const {
        const int order = a.compare(b);
        return order < 0 ? -1 : order > 0 ? 1 : 0;
    }
};

// An entry of a map: first the key, second the value.
template <class K, class V>
using ContainerItem = std::pair<const K, V>;

}  // namespace boost
