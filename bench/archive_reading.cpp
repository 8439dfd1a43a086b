// Reading members through the archive pool, beside the cipher and zlib alone on the same bytes in memory.
// Goal: ratio at most 1.15 over members of every kind (the first line).
#include <benchmark/benchmark.h>
#include <zlib.h>

#include "archive_files.h"

using namespace archive_bench;

namespace {

constexpr std::size_t totalBytes = 200'000'000, memberBytes = 2'000'000;
constexpr std::int64_t everyKind = -1;  // members of every kind
constexpr std::uint32_t ciphers[] = {Data::NTY_CIPHER_159, Data::NTY_CIPHER_144, Data::NTY_CIPHER_40S};

// Numbers as in the master data: zlib makes about half of it.
std::string text(unsigned seed) {
    std::minstd_rand random(seed);
    std::string text;
    while (text.size() < memberBytes)
        text += "{\"id\":" + std::to_string(random()) + ",\"level\":" + std::to_string(random() % 99) + "},";
    text.resize(memberBytes);
    return text;
}

void decipher(const Data::QV159::TamselKey& key, std::uint32_t cipher, const std::string& in,
              std::string& out) {
    const auto length = static_cast<std::uint32_t>(in.size());
    if (cipher == Data::NTY_CIPHER_159) QV_MD159_decrypt_ex(key.context, in.data(), out.data(), length);
    if (cipher == Data::NTY_CIPHER_144) QV_MD144_decrypt_ex(key.context, in.data(), out.data(), length);
    if (cipher == Data::NTY_CIPHER_40S) QV_MD40_round_bytes_ex(key.context, in.data(), out.data(), length);
}

void readMembers(benchmark::State& state) {
    PoolFolder folder;
    const auto key = folder.key.duplicate();
    std::vector<StoredMember> members;
    for (unsigned i = 0; i < 12; ++i) {
        const auto cipher =
            static_cast<std::uint32_t>(state.range(0) == everyKind ? ciphers[i % 3] : state.range(0));
        const bool isCompressed = state.range(1) == everyKind ? i % 2 : state.range(1);
        std::string stored = text(i);
        if (isCompressed) {
            uLongf length = compressBound(stored.size());
            std::string packed(length, '\0');
            compress(reinterpret_cast<Bytef*>(packed.data()), &length,
                     reinterpret_cast<const Bytef*>(stored.data()), stored.size());
            packed.resize(length);
            stored = packed;
        }
        const auto pads = static_cast<std::uint16_t>((16 - stored.size() % 16) % 16);
        stored.append(pads, '\0');
        const auto length = static_cast<std::uint32_t>(stored.size());
        if (cipher == Data::NTY_CIPHER_159)
            QV_MD159_encrypt_ex(key->context, stored.data(), stored.data(), length);
        if (cipher == Data::NTY_CIPHER_144)
            QV_MD144_encrypt_ex(key->context, stored.data(), stored.data(), length);
        if (cipher == Data::NTY_CIPHER_40S)
            QV_MD40_round_bytes_ex(key->context, stored.data(), stored.data(), length);
        members.push_back({"member" + std::to_string(i), stored,
                           isCompressed ? Data::NTY_FLAG_COMPRESSED : 1u, cipher, pads});
    }
    writeContainer(folder.path + "/a.nty", members);
    util::GlobalNtyPool::attach((folder.path + "/a.nty").c_str(), nullptr, util::GNP::ATTACH_NOW);

    std::string content(memberBytes + 16, '\0');
    double pool = 0, bare = 0;
    for (auto _ : state) {
        double seconds = 0;
        for (std::size_t read = 0; read < totalBytes; read += memberBytes) {
            const StoredMember& member = members[read / memberBytes % members.size()];
            const bool isCompressed = member.flags & Data::NTY_FLAG_COMPRESSED;
            bare += secondsOf([&] {
                std::string plain(member.stored.size(), '\0');
                decipher(*key, member.cipher, member.stored, plain);
                if (!isCompressed) return;
                uLongf length = content.size();
                if (uncompress(reinterpret_cast<Bytef*>(content.data()), &length,
                               reinterpret_cast<const Bytef*>(plain.data()), plain.size()) != Z_OK) {
                    state.SkipWithError("zlib");
                }
            });
            seconds += secondsOf([&] {
                IO::Stream* stream = nullptr;
                util::GlobalNtyPool::getStreamByName(member.title.c_str(), &stream,
                                                     util::GNP::GET_STREAM_DIRECT);
                const IO::StreamPointer closing(stream);
                if (!stream || stream->read(content.data(), memberBytes) != memberBytes)
                    state.SkipWithError("pool");
            });
        }
        pool += seconds;
        state.SetIterationTime(seconds);
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * totalBytes));
    state.counters["ratio"] = pool / bare;
}

BENCHMARK(readMembers)
    ->ArgNames({"cipher", "compressed"})
    ->Args({everyKind, everyKind})
    ->ArgsProduct({{Data::NTY_CIPHER_159, Data::NTY_CIPHER_144, Data::NTY_CIPHER_40S}, {0, 1}})
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
