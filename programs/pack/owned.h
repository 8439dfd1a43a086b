// An object of a C library, with the function that gives it back.
#pragma once

#include <memory>

namespace pack {

template <auto release>
struct Release {
    template <class T>
    void operator()(T* object) const {
        release(object);
    }
};

template <class T, auto release>
using Owned = std::unique_ptr<T, Release<release>>;

}  // namespace pack
