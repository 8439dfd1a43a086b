// A cache of sound effects, keyed by file name. Cached effects start without delay.
// Part of the library, but not used by this game.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "framework/media/sound/qx_media.h"

namespace tamselApp::sound {

class QXMediaCache {
public:
    int initialize() { return 1; }
    int finalize() { return clear(); }

    // Returns the effect, and loads it if necessary. Returns null if it can't be loaded.
    QXMedia* add(const std::string& name);
    void add(const std::vector<std::string>& names);
    void remove(const std::string& name) { records_.erase(name); }
    void remove(const std::vector<std::string>& names);

    QXMedia* get(const std::string& name) const;
    bool tryGetValue(const std::string& name, QXMedia** out) const;
    bool exists(const std::string& name) const { return get(name) != nullptr; }
    bool exists(const QXMedia* media) const { return media && exists(std::string(media->getFileName())); }
    std::size_t count() const { return records_.size(); }
    // Returns the total size of the decoded sounds in bytes. Sounds that are decoded by the phone count as 0.
    std::uint64_t getTotalFileSize() const;
    int clear();

private:
    std::map<std::string, MediaRef> records_;
};

}  // namespace tamselApp::sound
