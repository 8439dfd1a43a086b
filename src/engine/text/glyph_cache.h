// Rendered signs, the most recently used ones. Bounded, so that a long evening of Thai and Japanese texts in
// all sizes does not fill the memory.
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
    // Signs stand on quarters of a pixel, so that small letters keep their distances.
    static constexpr int kSubpixelSteps = 4;
    static GlyphCache& shared();

    // `stepX`, `stepY`: how many quarters right of and above the whole pixel the pen stands. The result is
    // valid until the next call.
    const GlyphBitmap& get(Face& face, unsigned glyph, float size, int stepX = 0, int stepY = 0);
    std::size_t getBytes() const { return bytes_; }
    void clear();

private:
    struct Key {
        unsigned face, glyph;
        int size;  // 1/64 pixel
        int steps;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    struct Entry {
        Key key;
        GlyphBitmap bitmap;
        std::size_t bytes() const { return sizeof(Entry) + 64 + bitmap.coverage.capacity(); }
    };
    std::list<Entry> entries_;  // the latest first
    std::unordered_map<Key, std::list<Entry>::iterator, Hash> index_;
    std::size_t bytes_ = 0;
};

}  // namespace engine
