// The framework's ordered map: request headers and the message broker's topics stand in it. The comparer
// decides the order and which keys are equal; a key class may be its own comparer. Not locked: its owner
// does that.
//
//     if (auto* item = map._find("Content-Type")) use(item->second);
//     for (auto& [key, value] : map) ...          // smallest key first
#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <utility>

namespace boost {

// A negative number, 0 or a positive number as the first key sorts before, equal to or after the second.
template <class K>
struct Comparer {
    int operator()(const K& a, const K& b) const { return a < b ? -1 : b < a ? 1 : 0; }
};

// Texts compare as unsigned bytes, a shorter one before its longer continuation.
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

namespace tamselBase::util {

template <class K, class V, class C = boost::Comparer<K>>
class CacheMap {
    struct Before {
        C compare;
        bool operator()(const K& a, const K& b) const { return compare(a, b) < 0; }
    };
    using Entries = std::map<K, V, Before>;

public:
    using Item = boost::ContainerItem<K, V>;
    using iterator = typename Entries::iterator;
    using const_iterator = typename Entries::const_iterator;

    // Null when absent. Items stay where they are until they are removed.
    Item* _find(const K& key) {
        const auto found = entries_.find(key);
        return found == entries_.end() ? nullptr : &*found;
    }
    const Item* _find(const K& key) const { return const_cast<CacheMap*>(this)->_find(key); }

    // An equal key keeps its item and gets the new value.
    Item* _add(const K& key, V value) { return &*entries_.insert_or_assign(key, std::move(value)).first; }

    // 1 removed, 0 absent.
    int _remove(const K& key) { return static_cast<int>(entries_.erase(key)); }
    void _clear() { entries_.clear(); }

    std::size_t getCount() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    bool containsKey(const K& key) const { return entries_.contains(key); }

    iterator begin() { return entries_.begin(); }
    iterator end() { return entries_.end(); }
    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }

private:
    Entries entries_;
};

}  // namespace tamselBase::util
