#include "framework/media/spritestudio/animation_data.h"

#include <cstring>

using namespace spritestudio;

namespace {

constexpr std::size_t kFlagsOffset = 12, kPartSize = 16, kFrameSize = 12;
constexpr std::size_t kParentOffset = 6;  // within the record of a part

}  // namespace

void SSDataReader::readColor(engine::ColorA& color) {
    const std::uint32_t argb = readU32();
    color = {std::uint8_t(argb >> 16), std::uint8_t(argb >> 8), std::uint8_t(argb), std::uint8_t(argb >> 24)};
}

const char* SSDataReader::getString(int* length) {
    const std::size_t size = readU16();
    const auto text = bytes_.takeBytes(size / 2 * 2 + 2);
    const bool whole = !text.empty() && text[size] == 0;
    if (length) *length = whole ? int(size) : 0;
    return whole ? reinterpret_cast<const char*>(text.data()) : "";
}

bool PartRecord::read(SSDataReader& reader) {
    flags = reader.readU32();
    part = reader.readU16();
    sourceX = reader.readS16();
    sourceY = reader.readS16();
    width = reader.readS16();
    height = reader.readS16();
    x = reader.readS16();
    y = reader.readS16();
    if (flags & kOriginX) originX = reader.readS16();
    if (flags & kOriginY) originY = reader.readS16();
    rotation = flags & kRotation ? reader.readFloat() : 0;
    scaleX = flags & kScaleX ? reader.readFloat() : 1;
    scaleY = flags & kScaleY ? reader.readFloat() : 1;
    opacity = flags & kOpacity ? reader.readU16() : 255;
    if (flags & kAnyOffset) {
        for (std::size_t corner = 0; corner < 4; ++corner) {
            offsets[corner] = {};
            if (!(flags & kFirstOffset << corner)) continue;
            offsets[corner].x = reader.readS16();
            offsets[corner].y = reader.readS16();
        }
    }
    if (flags & kAnyColor) {
        colorBlend = reader.readU16();
        colors.fill({255, 255, 255, 0});
        if (flags & kAllColors) {
            reader.readColor(colors[0]);
            colors.fill(colors[0]);
        }
        for (std::size_t corner = 0; corner < 4; ++corner)
            if (flags & kFirstColor << corner) reader.readColor(colors[corner]);
    }
    return reader.ok();
}

SSData::SSData(std::span<const std::uint8_t> bytes) : bytes_(bytes) {
    SSDataReader header = readAt(kFlagsOffset);
    const std::uint32_t flags = header.readU32();
    parts_ = header.readU32();
    frames_ = header.readU32();
    images_ = header.readU32();
    const int parts = header.readS16(), frames = header.readS16(), speed = header.readS16();
    const auto fits = [&](std::uint64_t offset, int count, std::size_t size) {
        return count >= 0 && offset + std::uint64_t(count) * size <= bytes.size();
    };
    if (!header.ok() || frames <= 0 || speed <= 0 || !fits(parts_, parts, kPartSize) ||
        !fits(frames_, frames, kFrameSize))
        return;
    flags_ = flags;
    partCount_ = parts;
    frameCount_ = frames;
    framesPerSecond_ = speed;
}

SSDataReader SSData::readAt(std::uint32_t offset) const {
    SSDataReader reader(bytes_);
    reader.skip(offset);
    return reader;
}

const char* SSData::textAt(std::uint32_t offset) const {
    if (offset >= bytes_.size()) return "";
    const std::uint8_t* text = bytes_.data() + offset;
    return std::memchr(text, 0, bytes_.size() - offset) ? reinterpret_cast<const char*>(text) : "";
}

SSData::Part SSData::getPart(int index) const {
    if (index < 0 || index >= partCount_) return {-1, -1, kNullPart, kMix};
    SSDataReader reader = readAt(parts_ + std::uint32_t(index) * kPartSize + kParentOffset);
    Part part;
    part.parent = reader.readS16();
    part.image = reader.readS16();
    part.kind = reader.readS16();
    part.blend = reader.readS16();
    return part;
}

const char* SSData::getPartName(int index) const {
    if (index < 0 || index >= partCount_) return "";
    return textAt(readAt(parts_ + std::uint32_t(index) * kPartSize).readU32());
}

SSData::Frame SSData::getFrame(int index) const {
    Frame frame;
    if (index < 0 || index >= frameCount_) return frame;
    SSDataReader reader = readAt(frames_ + std::uint32_t(index) * kFrameSize);
    frame.parts = reader.readU32();
    frame.userData = reader.readU32();
    frame.partCount = reader.readS16();
    frame.userDataCount = reader.readS16();
    return frame;
}

std::vector<const char*> SSData::getImageNames() const {
    std::vector<const char*> names;
    if (!isPlayable()) return names;
    SSDataReader reader = readAt(images_);
    while (const std::uint32_t offset = reader.readU32()) names.push_back(textAt(offset));
    return names;
}
