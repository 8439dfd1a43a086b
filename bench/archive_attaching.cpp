// Attaching a container of 2,000 members with its burst index, beside reading, deciphering and summing that
// index file. Goal: ratio at most 3.
#include <benchmark/benchmark.h>

#include "archive_files.h"
#include "framework/core/data/checksum.h"

using namespace archive_bench;

namespace {

constexpr unsigned headerBytes = 52;  // of the index file, before the enciphered records

void attachWithBurstIndex(benchmark::State& state) {
    PoolFolder folder;
    std::vector<StoredMember> members;
    for (unsigned i = 0; i < 2000; ++i) {
        members.push_back(
            {"unit/picture_" + std::to_string(i) + ".png", "content", Data::NTY_FLAG_PLAIN, 0, 0});
    }
    const std::string path = folder.path + "/a.nty";
    writeContainer(path, members);
    util::GlobalNtyPool::attach(path.c_str(), nullptr, util::GNP::ATTACH_NOW);
    util::GlobalNtyPool::detach("a.nty", util::GNP::DETACH_KEEP_FILES);

    double pool = 0, bare = 0;
    for (auto _ : state) {
        bare += secondsOf([&] {
            const IO::StreamPointer file(IO::File::open((path + ".vbx").c_str(), IO::FILE_MODE_READ));
            std::string index(static_cast<std::size_t>(file->getLength()), '\0');
            file->read(index.data(), static_cast<std::uint32_t>(index.size()));
            const Data::QV159::TamselKey key(index.data() + 4, 32, QV_MD159_KIND_BYTE_STREAM);
            char* const records = index.data() + headerBytes;
            const auto length = static_cast<std::uint32_t>(index.size() - headerBytes);
            QV_MD40_round_bytes(key.context, records, records, length);
            benchmark::DoNotOptimize(QV_adler32(0, records, length));
        });
        const double seconds = secondsOf([&] {
            if (util::GlobalNtyPool::attach(path.c_str(), nullptr, util::GNP::ATTACH_NOW) < 0)
                state.SkipWithError("attach");
        });
        util::GlobalNtyPool::detach("a.nty", util::GNP::DETACH_KEEP_FILES);
        pool += seconds;
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = pool / bare;
}

BENCHMARK(attachWithBurstIndex)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
