// A ring buffer that uses the caller's memory. There must be at least one slot.
#pragma once

#include <cstddef>
#include <span>

namespace tamselBase::util {

template <class T>
class soviet_buffer {
public:
    soviet_buffer() = default;
    explicit soviet_buffer(std::span<T> slots) : slots_(slots) {}

    T& current() const { return slots_[index_]; }
    T& previous() const { return slots_[(index_ + slots_.size() - 1) % slots_.size()]; }
    // Moves to the next slot and returns it.
    T& advance() {
        index_ = (index_ + 1) % slots_.size();
        return current();
    }

private:
    std::span<T> slots_;
    std::size_t index_ = 0;
};

}  // namespace tamselBase::util
