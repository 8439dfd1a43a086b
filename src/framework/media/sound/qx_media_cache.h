// Effects by name that stay loaded, so that they start at once.
// Offered by the library; this game does not call it.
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

    // The record that is there, or a new one; null when it can't be loaded.
    QXMedia* add(const std::string& name);
    void add(const std::vector<std::string>& names);
    void remove(const std::string& name) { records_.erase(name); }
    void remove(const std::vector<std::string>& names);

    QXMedia* get(const std::string& name) const;
    bool tryGetValue(const std::string& name, QXMedia** out) const;
    bool exists(const std::string& name) const { return get(name) != nullptr; }
    bool exists(const QXMedia* media) const { return media && exists(std::string(media->getFileName())); }
    std::size_t count() const { return records_.size(); }
    // Bytes of PCM that the sounds' own decoders hold; none for what the phone decodes.
    std::uint64_t getTotalFileSize() const;
    int clear();

private:
    std::map<std::string, MediaRef> records_;
};

}  // namespace tamselApp::sound
