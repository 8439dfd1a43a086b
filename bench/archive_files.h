// What the archive benchmarks share: a temporary folder with the pool over it, and containers.
#pragma once

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

#include "framework/core/archive/global_nty_pool.h"
#include "framework/core/container/nty_writer.h"
#include "framework/core/io/directory.h"
#include "framework/core/io/file_stream.h"

namespace archive_bench {

using namespace tamselBase;

class PoolFolder {
public:
    PoolFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "tamsel-bench-XXXXXX").string();
        path = mkdtemp(name.data());
        IO::Directory::getIMP()->initialize(path.c_str());
        util::GlobalNtyPool::initalize(&key);
    }
    ~PoolFolder() {
        util::GlobalNtyPool::terminate();
        std::filesystem::remove_all(path);
    }

    std::string path;
    const Data::QV159::TamselKey key{"benchmark key 16", 16};
};

struct StoredMember {
    std::string title;
    std::string stored;
    std::uint32_t flags;
    std::uint32_t cipher;
    std::uint16_t pads;
};

inline void writeContainer(const std::string& path, const std::vector<StoredMember>& members) {
    const IO::StreamPointer file(IO::File::open(path.c_str(), IO::FILE_MODE_REWRITE));
    Data::NtyWriter writer;
    for (const StoredMember& member : members) {
        writer.open(&member == &members.front() ? file.get() : nullptr);
        writer.setTitle(member.title);
        writer.setFlags(member.flags, member.cipher);
        writer.setPadCount(member.pads);
        writer.write(member.stored.data(), static_cast<std::uint32_t>(member.stored.size()));
    }
    if (!writer.close()) std::abort();
}

template <typename Work>
double secondsOf(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace archive_bench
