#include "framework/core/archive/pool_files.h"

#include <atomic>
#include <cstdio>

#include "framework/core/archive/pool_results.h"
#include "framework/core/io/directory.h"
#include "framework/core/io/file_stream.h"
#include "framework/core/io/stream_reading.h"
#include "framework/core/platform/file_primitives.h"

namespace tamselBase::util::GNP {

namespace {

constexpr std::uint32_t kCopyPiece = 32 * 1024;

std::uint32_t kindOf(const std::string& path) {
    qv_io_stat_t stat;
    return QV_io_stat(path.c_str(), &stat) ? stat.kind : 0;
}

}  // namespace

bool isRegularFile(const std::string& path) {
    return kindOf(path) == QV_IO_KIND_FILE;
}

bool isFolder(const std::string& path) {
    return kindOf(path) == QV_IO_KIND_DIRECTORY;
}

std::optional<std::vector<std::uint8_t>> readWholeFile(const std::string& path) {
    const IO::StreamPointer file(IO::File::open(path.c_str(), IO::FILE_MODE_READ));
    return file ? IO::readAll(*file) : std::nullopt;
}

int writeWholeFile(const std::string& path, std::span<const std::uint8_t> bytes) {
    const std::string temporary = path + kUnfinishedExtension;
    IO::StreamPointer file(IO::File::open(temporary.c_str(), IO::FILE_MODE_REWRITE));
    if (!file) return FILE_NOT_OPENED;
    const auto length = static_cast<std::uint32_t>(bytes.size());
    const bool written = !length || file->write(bytes.data(), length) == length;
    file.reset();
    if (written && moveFile(temporary, path)) return 0;
    QV_io_remove(temporary.c_str());
    return FILE_READ_OR_WRITE_FAILED;
}

int copyFile(const std::string& from, const std::string& to) {
    const IO::StreamPointer source(IO::File::open(from.c_str(), IO::FILE_MODE_READ));
    if (!source) return FILE_NOT_OPENED;
    IO::StreamPointer destination(IO::File::open(to.c_str(), IO::FILE_MODE_REWRITE));
    if (!destination) return FILE_NOT_OPENED;
    std::vector<std::uint8_t> piece(kCopyPiece);
    std::int64_t got;
    while ((got = source->read(piece.data(), kCopyPiece)) > 0) {
        if (destination->write(piece.data(), static_cast<std::uint32_t>(got)) != got) got = -1;
        if (got < 0) break;
    }
    destination.reset();
    if (got == 0) return 0;
    QV_io_remove(to.c_str());
    return FILE_READ_OR_WRITE_FAILED;
}

bool moveFile(const std::string& from, const std::string& to) {
    return std::rename(from.c_str(), to.c_str()) == 0;
}

std::vector<std::string> filesIn(const std::string& folder) {
    std::vector<std::string> names;
    IO::Finder finder;
    for (bool more = IO::Directory::getIMP()->findOpen(finder, folder.c_str()); more; more = finder.next()) {
        if (finder.item().isFile()) names.push_back(finder.item().name());
    }
    return names;
}

void emptyFolder(const std::string& folder) {
    IO::Finder finder;
    std::vector<std::string> folders;
    for (bool more = IO::Directory::getIMP()->findOpen(finder, folder.c_str()); more; more = finder.next()) {
        const IO::DirectoryItem& item = finder.item();
        if (item.isFile()) QV_io_remove(item.fullPath().c_str());
        if (item.isDirectory() && item.name() != "." && item.name() != "..")
            folders.push_back(item.fullPath());
    }
    for (const std::string& inner : folders) emptyFolder(inner);
}

std::string newTemporaryPath(const std::string& folder) {
    static std::atomic<unsigned> next{0};
    char name[32];
    snprintf(name, sizeof name, "/%08X.part", next++);
    return folder + name;
}

bool isTemporaryFile(const std::string& name) {
    return name.find(".part") != std::string::npos;
}

}  // namespace tamselBase::util::GNP
