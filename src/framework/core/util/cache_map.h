// The framework's ordered map: named storage, request headers, container directories and the archive pool
// keep their entries in it. The comparer decides the order and which keys are equal; a key class may be its
// own comparer. Not locked: its owner does that.
//
//     if (auto* item = map._find("Content-Type")) use(item->second);
//     for (auto& [key, value] : map) ...          // smallest key first
#pragma once

#include <cstddef>
#include <map>

#include "framework/core/util/comparer.h"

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
        const auto found = m_entries.find(key);
        return found == m_entries.end() ? nullptr : &*found;
    }
    const Item* _find(const K& key) const { return const_cast<CacheMap*>(this)->_find(key); }

    // An equal key keeps its item and gets the new value.
    Item* _add(const K& key, V value) { return &*m_entries.insert_or_assign(key, std::move(value)).first; }

    // 1 removed, 0 absent.
    int _remove(const K& key) { return static_cast<int>(m_entries.erase(key)); }
    // Gives the next item; others stay valid.
    iterator erase(iterator item) { return m_entries.erase(item); }
    void _clear() { m_entries.clear(); }

    std::size_t getCount() const { return m_entries.size(); }
    bool empty() const { return m_entries.empty(); }
    bool containsKey(const K& key) const { return m_entries.contains(key); }

    iterator begin() { return m_entries.begin(); }
    iterator end() { return m_entries.end(); }
    const_iterator begin() const { return m_entries.begin(); }
    const_iterator end() const { return m_entries.end(); }

private:
    Entries m_entries;
};

}  // namespace tamselBase::util
