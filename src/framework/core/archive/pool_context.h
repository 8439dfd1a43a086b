// Shared state of all volumes in the archive pool: the default key and a file lock.
#pragma once

#include <memory>
#include <mutex>

#include "framework/core/data/md159.h"

namespace tamselBase::util::GNP {

struct NTYPOOL_GLOBAL_CONTEXT {
    using TamselKey = Data::QV159::TamselKey;

    static NTYPOOL_GLOBAL_CONTEXT& self() {
        static auto* const context = new NTYPOOL_GLOBAL_CONTEXT;
        return *context;
    }

    std::shared_ptr<const TamselKey> defaultKey() const {
        std::lock_guard guard(keyLock_);
        return defaultKey_;
    }
    void setDefaultKey(std::shared_ptr<const TamselKey> key) {
        std::lock_guard guard(keyLock_);
        defaultKey_ = std::move(key);
    }

    // Hold this lock while looking up a container or accessing a burst index.
    std::mutex filesLock;

private:
    mutable std::mutex keyLock_;
    std::shared_ptr<const TamselKey> defaultKey_;
};

}  // namespace tamselBase::util::GNP
