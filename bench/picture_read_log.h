// What bounds the building of a scene: reading and decoding its pictures.
#pragma once

#include <mutex>
#include <set>
#include <string>

#include "compare.h"
#include "engine/base/services.h"
#include "engine/draw/image.h"

namespace bench {

// Notes the pictures that are read while it lives, on any thread.
class PictureReadLog : public engine::FileSource {
public:
    PictureReadLog() { engine::setFiles(this); }
    ~PictureReadLog() override { engine::setFiles(&source_); }

    std::string fullPath(const std::string& name) override { return source_.fullPath(name); }
    std::optional<engine::Bytes> read(const std::string& name) override {
        const std::lock_guard guard(lock_);
        if (name.ends_with(".png") || name.ends_with(".jpg")) repeats_ += !names_.insert(name).second;
        return source_.read(name);
    }
    // Those since the last call.
    std::set<std::string> takeNames() {
        const std::lock_guard guard(lock_);
        return std::exchange(names_, {});
    }
    // How often a picture was read again before its name was taken.
    int repeats() {
        const std::lock_guard guard(lock_);
        return repeats_;
    }

private:
    engine::FileSource& source_ = engine::files();
    std::mutex lock_;
    std::set<std::string> names_;
    int repeats_ = 0;
};

inline void decode(const std::set<std::string>& pictures) {
    for (const std::string& name : pictures)
        if (const auto file = engine::files().read(name))
            require(engine::Image::decode(*file).has_value(), "decoding");
}

}  // namespace bench
