// The framework's two lists. rectilinear_ref: linked at either end, unlinked anywhere (volumes, patches,
// connections). primitive_gueue: pushed at the head and taken at the tail, first in first out (free
// objects, requests that wait). Neither owns what its pointers point to; neither locks.
#pragma once

#include <algorithm>
#include <cstddef>
#include <deque>
#include <list>
#include <optional>
#include <utility>

namespace tamselBase::util {

template <class T>
class rectilinear_ref {
public:
    using iterator = typename std::list<T>::iterator;
    using const_iterator = typename std::list<T>::const_iterator;

    void addHead(T value) { m_records.push_front(std::move(value)); }
    void addTail(T value) { m_records.push_back(std::move(value)); }

    // Nothing when the list is empty.
    std::optional<T> takeHead() {
        if (m_records.empty()) return std::nullopt;
        std::optional<T> value(std::move(m_records.front()));
        m_records.pop_front();
        return value;
    }

    // Unlinks the first record with this value; false when there is none.
    bool remove(const T& value) {
        const auto found = std::find(m_records.begin(), m_records.end(), value);
        if (found == m_records.end()) return false;
        m_records.erase(found);
        return true;
    }
    // Gives the next record.
    iterator erase(iterator record) { return m_records.erase(record); }
    iterator insert(iterator before, T value) { return m_records.insert(before, std::move(value)); }
    void clear() { m_records.clear(); }

    bool contains(const T& value) const {
        return std::find(m_records.begin(), m_records.end(), value) != m_records.end();
    }
    std::size_t getCount() const { return m_records.size(); }
    bool empty() const { return m_records.empty(); }

    iterator begin() { return m_records.begin(); }
    iterator end() { return m_records.end(); }
    const_iterator begin() const { return m_records.begin(); }
    const_iterator end() const { return m_records.end(); }

private:
    std::list<T> m_records;
};

template <class T>
class primitive_gueue {
public:
    void push(T value) { m_records.push_front(std::move(value)); }

    // The value that was pushed longest ago; nothing when the queue is empty.
    std::optional<T> take() {
        if (m_records.empty()) return std::nullopt;
        std::optional<T> value(std::move(m_records.back()));
        m_records.pop_back();
        return value;
    }
    void clear() { m_records.clear(); }

    std::size_t getCount() const { return m_records.size(); }
    bool empty() const { return m_records.empty(); }

    // From the head, the latest value first.
    auto begin() const { return m_records.begin(); }
    auto end() const { return m_records.end(); }

private:
    std::deque<T> m_records;
};

}  // namespace tamselBase::util
