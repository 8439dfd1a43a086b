#include "engine/text/glyph_cache.h"

#include <ft2build.h>

#include <cmath>
#include <cstring>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace engine {
namespace {

GlyphBitmap render(Face& face, unsigned glyph, float size, int stepX, int stepY) {
    face.setSize(size);
    const FT_Face type = face.getFreeType();
    // Disable hinting, because the shaper also measures glyphs without it.
    if (FT_Load_Glyph(type, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return {};
    const FT_GlyphSlot slot = type->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    FT_Outline_Translate(&slot->outline, stepX * 64 / GlyphCache::kSubpixelSteps,
                         stepY * 64 / GlyphCache::kSubpixelSteps);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return {};

    const FT_Bitmap& from = slot->bitmap;
    GlyphBitmap bitmap{slot->bitmap_left, slot->bitmap_top, int(from.width), int(from.rows), {}};
    bitmap.coverage.resize(std::size_t(from.width) * from.rows);
    for (unsigned row = 0; row < from.rows && from.width; ++row)
        std::memcpy(&bitmap.coverage[std::size_t(row) * from.width],
                    from.buffer + std::ptrdiff_t(row) * from.pitch, from.width);
    return bitmap;
}

}  // namespace

GlyphCache& GlyphCache::shared() {
    static auto& cache = *new GlyphCache;
    return cache;
}

std::size_t GlyphCache::Hash::operator()(const Key& key) const {
    std::size_t mixed = key.face;
    for (const std::size_t part : {std::size_t(key.glyph), std::size_t(key.size), std::size_t(key.steps)})
        mixed = (mixed ^ part) * 0x9E3779B97F4A7C15u;
    return mixed ^ (mixed >> 32);
}

const GlyphBitmap& GlyphCache::get(Face& face, unsigned glyph, float size, int stepX, int stepY) {
    const Key key{face.getId(), glyph, int(std::lround(size * 64)), stepY * kSubpixelSteps + stepX};
    if (const auto known = index_.find(key); known != index_.end()) {
        entries_.splice(entries_.begin(), entries_, known->second);
        return entries_.front().bitmap;
    }
    entries_.push_front({key, render(face, glyph, size, stepX, stepY)});
    index_[key] = entries_.begin();
    bytes_ += entries_.front().bytes();
    while (bytes_ > kCapacityBytes && entries_.size() > 1) {
        bytes_ -= entries_.back().bytes();
        index_.erase(entries_.back().key);
        entries_.pop_back();
    }
    return entries_.front().bitmap;
}

void GlyphCache::clear() {
    index_.clear();
    entries_.clear();
    bytes_ = 0;
}

}  // namespace engine
