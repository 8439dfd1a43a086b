// Every format, cut and bent in many ways. What must hold: an error code or a sound result, and never a
// crash, a hang or more memory than the input could ask for. The address checks do most of the testing.
#include <gtest/gtest.h>

#include <functional>

#include "framework/core/container/container_samples.h"
#include "framework/core/container/sql_script_container.h"
#include "framework/core/data/checksum.h"
#include "framework/core/data/compression_streams.h"
#include "framework/core/data/json.h"
#include "framework/core/data/key_path_json.h"
#include "framework/core/data/qef_envelope.h"
#include "framework/core/data/text_encodings.h"

using namespace tamselBase;
using namespace tamselBase::Data;

namespace {

using Reader = std::function<bool(const Bytes&)>;  // false when it refuses the input

// Gives how many damaged inputs were taken all the same.
int tryAll(const Bytes& good, const Reader& read) {
    EXPECT_TRUE(read(good));
    int taken = 0;
    for (std::size_t length = 0; length < good.size(); ++length)
        taken += read(Bytes(good.begin(), good.begin() + static_cast<std::ptrdiff_t>(length)));
    for (std::size_t at = 0; at < good.size(); ++at) {
        for (const std::uint8_t flip : {0x01, 0x80, 0xFF}) {
            Bytes bent = good;
            bent[at] ^= flip;
            taken += read(bent);
        }
        for (const std::uint8_t value : {0x00, 0x7F, 0xFF}) {  // numbers become 0 or huge
            Bytes bent = good;
            std::fill_n(bent.begin() + static_cast<std::ptrdiff_t>(at),
                        std::min<std::size_t>(4, good.size() - at), value);
            taken += read(bent);
        }
    }
    std::mt19937 random(5);
    for (int i = 0; i < 2000; ++i) {
        Bytes bent = good;
        for (int change = 0; change < 8; ++change)
            bent[random() % bent.size()] = static_cast<std::uint8_t>(random());
        taken += read(bent);
    }
    return taken;
}

std::string textOf(const Bytes& bytes) {
    return std::string(bytes.begin(), bytes.end());
}
Bytes bytesOf(std::string_view text) {
    return Bytes(text.begin(), text.end());
}

}  // namespace

TEST(DamagedInput, Envelopes) {
    const QV159::TamselKey key("plumtreeharborcandlewick", 24);
    for (const bool enciphered : {true, false}) {
        QEF_STREAM_T* envelope = nullptr;
        QEF_new(&envelope, key.context);
        if (!enciphered) envelope->encipher = envelope->decipher = QEF_encrypt_plane;
        const Bytes plain = randomBytes(100);
        envelope->encode(envelope, plain.data(), 100);
        const Bytes good(envelope->getData(envelope),
                         envelope->getData(envelope) + envelope->getLength(envelope));
        tryAll(good, [&](const Bytes& bytes) {
            const int code =
                envelope->decode(envelope, bytes.data(), static_cast<std::uint32_t>(bytes.size()));
            const Bytes result(envelope->getData(envelope),
                               envelope->getData(envelope) + envelope->getLength(envelope));
            if (code == 0) {  // damage in head and filler does no harm
                EXPECT_EQ(result, plain);
            }
            return code == 0;
        });
        QEF_delete(&envelope);
    }
}

TEST(DamagedInput, Containers) {
    const Bytes good =
        sampleContainer({{"first", randomBytes(30)}, {"second", randomBytes(5), NTY_FLAG_PLAIN, 0, 2}});
    const int taken = tryAll(good, [&](const Bytes& bytes) {
        IO::BinaryStream stream;
        fill(stream, bytes);
        NtyReader reader;
        if (!reader.openStream(&stream, nullptr)) return false;
        EXPECT_LE(reader.getSegmentCount(), 4u);
        for (unsigned i = 0; i < reader.getSegmentCount(); ++i) {
            IO::Stream* member = nullptr;
            EXPECT_EQ(reader.getStream(&member, i, 0), 0);
            EXPECT_GE(member->getLength(), 0);
            QV_crc_from_stream(member, nullptr);
            QVCloseStream(&member);
        }
        unsigned index;
        reader.findSegmentByTitle("second", &index);
        util::VariableBuffer burst;
        reader.createNettyBurstIndex(burst);
        return true;
    });
    EXPECT_GT(taken, 0);  // damaged data is found by its checksum, not here
    // Cut anywhere, a container is refused.
    for (std::size_t length = 0; length + 32 < good.size(); ++length) {
        IO::BinaryStream stream;
        fill(stream, {good.data(), length});
        EXPECT_FALSE(NtyReader().openStream(&stream, nullptr)) << length;
    }
}

// Small as it is, this file describes thousands of directories of 48 KiB each, one over the other.
TEST(DamagedInput, ContainerOfOverlappingDirectories) {
    Bytes file = {'M', 'M', 0, 42, 0, 0, 0, 16, 0, 1, 0, 0, 0, 0, 0, 0};
    file.resize(100000);
    constexpr std::size_t entries = 4096, size = 2 + 12 * entries + 4;
    for (std::size_t at = 16; at + size + 12 < file.size(); at += 12) {
        file[at] = entries >> 8;
        for (std::size_t i = 0; i < 4; ++i)
            file[at + size - 4 + i] = static_cast<std::uint8_t>((at + 12) >> (24 - 8 * i));
    }
    IO::BinaryStream stream;
    fill(stream, file);
    EXPECT_FALSE(NtyReader().openStream(&stream, nullptr));
}

TEST(DamagedInput, CompressedData) {
    IO::BinaryStream source, packed;
    fill(source, bytesOf(std::string(3000, 'x') + "some text, some text" + textOf(randomBytes(100))));
    Compression::tagQV_DEFLATE_RESULT result;
    ASSERT_EQ(Compression::GzStreamDeflater().deflate(&source, &packed, &result), 0);
    tryAll(Bytes(packed.bytes().begin(), packed.bytes().end()), [&](const Bytes& bytes) {
        IO::BinaryStream input, output;
        fill(input, bytes);
        std::uint64_t size = 0;
        const int code = Compression::GzStreamInflater().inflate(&input, &output, &size);

        Compression::GZinflater steps;
        Bytes piece(500);
        std::int64_t total = 0;
        for (int got; (got = steps.inflate(bytes.data(), static_cast<int>(bytes.size()), piece.data(), 500,
                                           false)) > 0;)
            total += got;
        EXPECT_LE(total, 200000);
        return code == 0;
    });
}

TEST(DamagedInput, Texts) {
    const Bytes json = bytesOf(R"({"a":{"b":[10,-2.5e3,"x\u00e9\"",true,null]},"c":{},"d":[[],{"":""}]})");
    tryAll(json, [](const Bytes& bytes) {
        const std::string text = textOf(bytes);
        yajlJson::Parser parser;
        const int code = parser.parse(text.c_str());
        yajlJson::ValueMediator::getValue(parser.tree, "a/b");
        JsonLoader loader;
        loader.set_json(text.c_str());
        loader.read_value("a.b[2]");
        return code == 0;
    });
    tryAll(bytesOf("YWJj.,8_ YW_="), [](const Bytes& bytes) {
        tagQV_RB64_CTX_T* result =
            QV_rb64_decode(reinterpret_cast<const char*>(bytes.data()), static_cast<int>(bytes.size()));
        EXPECT_LE(QV_rb64_length(result), 12);
        QV_rb64_free(&result);
        return true;
    });
    tryAll(bytesOf("-- note\r\nSELECT 1\n(\n)\n\nSELECT 2;\r\n\r\n"), [](const Bytes& bytes) {
        return Database::QVDatabaseContainer().parse(reinterpret_cast<const char*>(bytes.data()),
                                                     static_cast<std::int64_t>(bytes.size()));
    });
}
