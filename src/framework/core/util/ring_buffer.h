// A ring over slots that its owner keeps, at least one: the phone's current and previous location.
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
    // The slot after the current one becomes the current one.
    T& advance() {
        index_ = (index_ + 1) % slots_.size();
        return current();
    }

private:
    std::span<T> slots_;
    std::size_t index_ = 0;
};

}  // namespace tamselBase::util
