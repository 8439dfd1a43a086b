#include "framework/media/sound/qx_media_cache.h"

#include <algorithm>

namespace tamselApp::sound {

QXMedia* QXMediaCache::add(const std::string& name) {
    if (QXMedia* const known = get(name)) return known;
    QXMedia* const media = QXMedia::createBufferMedia(name);
    if (media) records_.emplace(name, MediaRef(media));
    return media;
}

void QXMediaCache::add(const std::vector<std::string>& names) {
    for (const std::string& name : names) add(name);
}

void QXMediaCache::remove(const std::vector<std::string>& names) {
    for (const std::string& name : names) remove(name);
}

QXMedia* QXMediaCache::get(const std::string& name) const {
    const auto found = records_.find(name);
    return found == records_.end() ? nullptr : found->second.get();
}

bool QXMediaCache::tryGetValue(const std::string& name, QXMedia** out) const {
    QXMedia* const media = get(name);
    if (media) *out = media;
    return media != nullptr;
}

std::uint64_t QXMediaCache::getTotalFileSize() const {
    std::uint64_t size = 0;
    for (const auto& [name, record] : records_) {
        const auto* const media = record->getMedia();
        if (auto* const stream = media ? media->getCurrentStream() : nullptr)
            size += static_cast<std::uint64_t>(std::max(stream->getBufferSize(), 0));
    }
    return size;
}

int QXMediaCache::clear() {
    records_.clear();
    return 0;
}

}  // namespace tamselApp::sound
