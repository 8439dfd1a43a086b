// What all volumes of the archive pool share besides the disk cache: the default key, and a lock for work on
// files that two attaching threads might do at once.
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

    // Physical volumes are looked up, and burst indexes read and written, one at a time.
    std::mutex filesLock;

private:
    mutable std::mutex keyLock_;  // guards the key
    std::shared_ptr<const TamselKey> defaultKey_;
};

}  // namespace tamselBase::util::GNP
