// The bytes of an animation file, read in place. Every look into them is checked, so a damaged file shows
// less instead of reading beyond its end.
//
// Lengths are pixels with y downwards, angles are degrees counter-clockwise. The order of a frame's part
// records is the order in which they are drawn.
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/geometry.h"
#include "framework/core/data/byte_order.h"

// Walks over values that stand one behind the other. After a step beyond the end everything reads as 0.
class SSDataReader {
public:
    explicit SSDataReader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    std::uint16_t readU16() { return bytes_.take<std::uint16_t>(); }
    std::int16_t readS16() { return static_cast<std::int16_t>(readU16()); }
    std::uint32_t readU32() { return bytes_.take<std::uint32_t>(); }
    std::int32_t readS32() { return static_cast<std::int32_t>(readU32()); }
    float readFloat() { return std::bit_cast<float>(readU32()); }
    void readColor(engine::ColorA& color);
    // A text that ends in NUL, never null; its length in bytes goes to `length`.
    const char* getString(int* length);
    void skip(std::size_t length) { bytes_.takeBytes(length); }
    std::size_t left() const { return bytes_.rest().size(); }
    bool ok() const { return bytes_.ok(); }

private:
    tamselBase::Data::LittleEndianReader bytes_;
};

namespace spritestudio {

enum AnimationFlag : std::uint32_t {
    // Any of these three: each part is drawn as a sprite of its own, with its own blending.
    kOwnBlending = 0x1,
    kNoSharedBatch = 0x2,  // also in no batch with other players
    kOwnShapes = 0x4,
    kPartTree = 0x8,  // parts move with their parents
};

enum PartFlag : std::uint32_t {
    kFlipX = 0x1,
    kFlipY = 0x2,
    kHidden = 0x4,
    kOriginX = 0x10,
    kOriginY = 0x20,
    kRotation = 0x40,
    kScaleX = 0x80,
    kScaleY = 0x100,
    kOpacity = 0x200,
    kFirstOffset = 0x400,  // top left, top right, bottom left, bottom right: one bit each
    kAnyOffset = 0x3C00,
    kAllColors = 0x4000,
    kFirstColor = 0x8000,  // the same four corners
    kAnyColor = 0x7C000,
};

enum PartKind { kNormalPart = 0, kNullPart = 1 };
enum Blend { kMix = 0, kMultiply = 1, kAdd = 2, kMinus = 3 };

enum UserDataFlag { kInteger = 0x1, kRectangle = 0x2, kPoint = 0x4, kText = 0x8 };

// How one part looks in one frame. Corners: top left, top right, bottom left, bottom right.
struct PartRecord {
    struct Offset {
        std::int16_t x = 0, y = 0;
    };
    std::uint32_t flags = 0;
    int part = 0;
    int sourceX = 0, sourceY = 0, width = 0, height = 0;
    int x = 0, y = 0;
    int originX = 0, originY = 0;  // from the lower left; only with their flags
    float rotation = 0, scaleX = 1, scaleY = 1;
    int opacity = 255;
    std::array<Offset, 4> offsets;
    int colorBlend = kMix;
    std::array<engine::ColorA, 4> colors;  // alpha is the strength; only with a colour flag

    // False when the data ends within the record.
    bool read(SSDataReader& reader);
};

}  // namespace spritestudio

class SSData {
public:
    struct Part {
        int parent, image, kind, blend;
    };
    struct Frame {
        std::uint32_t parts = 0, userData = 0;  // offsets of the first record
        int partCount = 0, userDataCount = 0;
    };

    // The bytes must outlive this view.
    explicit SSData(std::span<const std::uint8_t> bytes);

    // Has its tables and something to play. Otherwise there are no parts and no frames.
    bool isPlayable() const { return frameCount_ > 0; }
    std::uint32_t getFlags() const { return flags_; }
    int getPartCount() const { return partCount_; }
    int getFrameCount() const { return frameCount_; }
    int getFramesPerSecond() const { return framesPerSecond_; }

    // Indexes outside the tables give empty answers.
    Part getPart(int index) const;
    const char* getPartName(int index) const;
    Frame getFrame(int index) const;
    // The position in the list is the image index.
    std::vector<const char*> getImageNames() const;
    SSDataReader readAt(std::uint32_t offset) const;

private:
    const char* textAt(std::uint32_t offset) const;

    std::span<const std::uint8_t> bytes_;
    std::uint32_t flags_ = 0, parts_ = 0, frames_ = 0, images_ = 0;
    int partCount_ = 0, frameCount_ = 0, framesPerSecond_ = 0;
};
