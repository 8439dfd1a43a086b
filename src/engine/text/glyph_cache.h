// Rendered signs, the most recently used ones. Bounded, so that a long evening of Thai and Japanese texts in all sizes
// does not fill the memory.
#pragma once

#include <cstdint>
#include <list>
#include <unordered_map>
#include <vector>

#include "engine/text/face.h"

namespace engine {

struct GlyphBitmap {
    int left = 0, top = 0;  // pixels from the pen, top counts upwards
    int width = 0, height = 0;
    std::vector<std::uint8_t> coverage;
};

class GlyphCache {
public:
    static constexpr std::size_t kCapacityBytes = 4 << 20;
    static GlyphCache& shared();
    const GlyphBitmap& get(Face& face, unsigned glyph, float size);
    std::size_t getBytes() const { return bytes_; }
    void clear();

private:
    struct Key {
        const Face* face;
        unsigned glyph;
        int size;  // 1/64 pixel
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    struct Entry {
        Key key;
        GlyphBitmap bitmap;
    };
    std::list<Entry> entries_;  // the latest first
    std::unordered_map<Key, std::list<Entry>::iterator, Hash> index_;
    std::size_t bytes_ = 0;
};

}  // namespace engine
