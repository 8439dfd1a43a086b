// The framework's ordered map, used for HTTP headers and MQTT topics. The comparer determines the order and
// which keys are equal. Not thread-safe.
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

// The default comparer. Returns a negative number if `a` comes before `b`, 0 if they are equal, and a
// positive number otherwise.
template <class K>
struct Comparer {
    int operator()(const K& a, const K& b) const { return a < b ? -1 : b < a ? 1 : 0; }
};

// Compares strings lexicographically, as unsigned bytes.
template <>
struct Comparer<std::string> {
    int operator()(std::string_view a, std::string_view b) const {
        const int order = a.compare(b);
        return order < 0 ? -1 : order > 0 ? 1 : 0;
    }
};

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

    // Returns null if the key isn't in the map. The pointer is valid until the item is removed.
    Item* _find(const K& key) {
        const auto found = entries_.find(key);
        return found == entries_.end() ? nullptr : &*found;
    }
    const Item* _find(const K& key) const { return const_cast<CacheMap*>(this)->_find(key); }

    // Adds an item, or replaces the value if the key already exists.
    Item* _add(const K& key, V value) { return &*entries_.insert_or_assign(key, std::move(value)).first; }

    // Returns 1 if an item was removed, otherwise 0.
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
