// A ring over slots that its owner keeps: the current and the previous location, a codec's decode buffers.
#pragma once

#include <cstddef>
#include <span>

namespace tamselBase::util {

template <class T>
class soviet_buffer {
public:
    soviet_buffer() = default;
    explicit soviet_buffer(std::span<T> slots) : m_slots(slots) {}

    T& current() const { return m_slots[m_index]; }
    T& previous() const { return m_slots[(m_index + m_slots.size() - 1) % m_slots.size()]; }
    // The slot after the current one becomes the current one.
    T& advance() {
        m_index = (m_index + 1) % m_slots.size();
        return current();
    }
    void rewind() { m_index = 0; }

    std::size_t index() const { return m_index; }
    std::size_t size() const { return m_slots.size(); }

private:
    std::span<T> m_slots;
    std::size_t m_index = 0;
};

}  // namespace tamselBase::util
