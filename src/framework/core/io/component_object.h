// Reference counting for framework objects that are no engine objects: animation data, sound media. A new
// one counts 0 and belongs to whoever takes the first reference; the last release deletes it.
#pragma once

#include <utility>

#include "framework/core/io/stream.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Interoperable {

class QVComponentObject {
public:
    virtual ~QVComponentObject() = default;
    // All three give the count.
    virtual int _QVCOM_FN_Release() = 0;
    virtual int _QVCOM_FN_AddRef() = 0;
    virtual int _QVCOM_FN_GetRef() = 0;
    // 0 with the thing in *out, or 0x80000000.
    virtual int _QVCOM_FN_QueryInterface(const IO::_tagQV_IID& iid, void** out) { return kResultFailed; }
};

// Holds one reference.
template <class T>
class ComponentRef {
public:
    ComponentRef() = default;
    explicit ComponentRef(T* object) : object_(object) {
        if (object_) object_->_QVCOM_FN_AddRef();
    }
    ComponentRef(const ComponentRef& other) : ComponentRef(other.object_) {}
    ComponentRef(ComponentRef&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    ~ComponentRef() {
        if (object_) object_->_QVCOM_FN_Release();
    }
    ComponentRef& operator=(ComponentRef other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    T* object_ = nullptr;
};

}  // namespace tamselBase::Interoperable
