// Small containers for tests.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "framework/core/container/nty_reader.h"
#include "framework/core/container/nty_writer.h"
#include "framework/core/data/hex.h"
#include "framework/core/io/memory_stream.h"

struct SampleMember {
    std::string title;
    Bytes data;
    std::uint32_t flags = tamselBase::Data::NTY_FLAG_PLAIN;
    std::uint32_t cipherKind = 0;
    std::uint16_t padCount = 0;
};

inline constexpr std::string_view sampleIdentifier = "01234567-89ab-cdef-0123-456789abcdef";

inline std::tm sampleTime() {
    std::tm time{};
    time.tm_year = 116;
    time.tm_mon = 1;
    time.tm_mday = 3;
    time.tm_hour = 4;
    time.tm_min = 5;
    time.tm_sec = 6;
    return time;
}

inline void writeSample(tamselBase::IO::Stream& stream, const std::vector<SampleMember>& members) {
    tamselBase::Data::NtyWriter writer;
    writer.setIdentifier(sampleIdentifier);
    writer.setTime(sampleTime());
    for (const SampleMember& member : members) {
        EXPECT_TRUE(writer.open(&member == members.data() ? &stream : nullptr));
        EXPECT_TRUE(writer.setTitle(member.title));
        EXPECT_TRUE(writer.setFlags(member.flags, member.cipherKind));
        EXPECT_TRUE(writer.setPadCount(member.padCount));
        const auto half = static_cast<std::uint32_t>(member.data.size() / 2);
        EXPECT_EQ(writer.write(member.data.data(), half), half);
        const auto rest = static_cast<std::uint32_t>(member.data.size()) - half;
        EXPECT_EQ(writer.write(member.data.data() + half, rest), rest);
    }
    EXPECT_TRUE(writer.close());
}

inline Bytes sampleContainer(const std::vector<SampleMember>& members) {
    tamselBase::IO::BinaryStream stream;
    writeSample(stream, members);
    return Bytes(stream.bytes().begin(), stream.bytes().end());
}

inline void fill(tamselBase::IO::BinaryStream& stream, std::span<const std::uint8_t> bytes) {
    stream.write(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    stream.seek(0, tamselBase::IO::SEEK_ORIGIN_BEGIN);
}
