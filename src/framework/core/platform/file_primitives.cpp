#include "framework/core/platform/file_primitives.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <memory>

namespace {

std::uint32_t kindOf(mode_t mode) {
    switch (mode & S_IFMT) {
        case S_IFREG:
            return QV_IO_KIND_FILE;
        case S_IFDIR:
            return QV_IO_KIND_DIRECTORY;
        case S_IFLNK:
            return QV_IO_KIND_LINK;
        case S_IFSOCK:
            return QV_IO_KIND_SOCKET;
        case S_IFBLK:
            return QV_IO_KIND_BLOCK_DEVICE;
        case S_IFCHR:
            return QV_IO_KIND_CHARACTER_DEVICE;
        case S_IFIFO:
            return QV_IO_KIND_FIFO;
        default:
            return 0;
    }
}

void fill(const struct stat& from, qv_io_stat_t* to) {
    to->mode = static_cast<std::uint16_t>(from.st_mode);
    to->accessTime = from.st_atime;
    to->statusChangeTime = from.st_ctime;
    to->modificationTime = from.st_mtime;
    to->size = from.st_size;
    to->kind = kindOf(from.st_mode);
}

int openFlags(std::uint32_t flags) {
    int result = O_CLOEXEC;
    if (flags & QV_IO_READWRITE) {
        result |= O_RDWR;
    } else if (flags & QV_IO_WRITE) {
        result |= O_WRONLY;
    }
    if (flags & QV_IO_CREATE) result |= O_CREAT;
    if (flags & QV_IO_TRUNCATE) result |= O_TRUNC;
    if (flags & QV_IO_APPEND) result |= O_APPEND;
    return result;
}

}  // namespace

int QV_io_setup() {
    return 1;
}

int QV_io_open(const char* path, std::uint32_t flags) {
    return path ? ::open(path, openFlags(flags), 0666) : -1;
}

int QV_io_close(int descriptor) {
    return descriptor != -1 && ::close(descriptor) == 0;
}

std::int64_t QV_io_read(int descriptor, void* buffer, std::int64_t length) {
    if (descriptor == -1 || !buffer || length <= 0) return -1;
    ssize_t count;
    do count = ::read(descriptor, buffer, static_cast<std::size_t>(length));
    while (count < 0 && errno == EINTR);
    return count;
}

std::int64_t QV_io_write(int descriptor, const void* buffer, std::int64_t length) {
    if (descriptor == -1 || !buffer || length <= 0) return -1;
    const char* next = static_cast<const char*>(buffer);
    for (std::int64_t left = length; left > 0;) {
        const ssize_t count = ::write(descriptor, next, static_cast<std::size_t>(left));
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return -1;
        next += count;
        left -= count;
    }
    return length;
}

std::int64_t QV_io_seek(int descriptor, std::int64_t offset, int whence) {
    return ::lseek(descriptor, offset, whence);
}
std::int64_t QV_io_tell(int descriptor) {
    return ::lseek(descriptor, 0, SEEK_CUR);
}
int QV_io_flush(int descriptor) {
    return ::fsync(descriptor) == 0;
}
int QV_io_resize(int descriptor, std::int64_t length) {
    return descriptor != -1 && length >= 1 && ::ftruncate(descriptor, length) == 0;
}
int QV_io_lock(int descriptor) {
    return ::flock(descriptor, LOCK_EX) == 0;
}
int QV_io_unlock(int descriptor) {
    return ::flock(descriptor, LOCK_UN) == 0;
}

int QV_io_stat(const char* path, qv_io_stat_t* stat) {
    struct stat found;
    if (!path || !stat || ::stat(path, &found) != 0) return 0;
    fill(found, stat);
    return 1;
}

int QV_io_fdstat(int descriptor, qv_io_stat_t* stat) {
    struct stat found;
    if (!stat || ::fstat(descriptor, &found) != 0) return 0;
    fill(found, stat);
    return 1;
}

int QV_io_exists(const char* path) {
    return path && ::access(path, F_OK) == 0;
}
int QV_io_isdir(const qv_io_stat_t* stat) {
    return stat && (stat->kind & QV_IO_KIND_DIRECTORY);
}
int QV_io_remove(const char* path) {
    return path && ::unlink(path) == 0;
}
int QV_io_rmdir(const char* path) {
    return path && ::rmdir(path) == 0;
}
int QV_io_chdir(const char* path) {
    return path && ::chdir(path) == 0;
}
int QV_io_mkdir(const char* path) {
    return path && ::mkdir(path, 0775) == 0;
}

char* QV_io_getcwd(char* buffer, int size) {
    return buffer && size > 0 ? ::getcwd(buffer, static_cast<std::size_t>(size)) : nullptr;
}

int QV_io_copy(const char* from, const char* to) {
    const int source = QV_io_open(from, QV_IO_READ);
    if (source == -1) return 0;
    std::error_code error;
    if (to && std::filesystem::equivalent(from, to, error)) {
        // Truncating the destination would empty the source, too. Only check that it can be written.
        QV_io_close(source);
        return QV_io_close(QV_io_open(to, QV_IO_WRITE));
    }
    const int destination = QV_io_open(to, QV_IO_WRITE | QV_IO_CREATE | QV_IO_TRUNCATE);
    bool done = false;
    if (destination != -1) {
        constexpr std::int64_t kPiece = 32 * 1024;
        const auto buffer = std::make_unique_for_overwrite<char[]>(kPiece);
        std::int64_t count;
        do count = QV_io_read(source, buffer.get(), kPiece);
        while (count > 0 && QV_io_write(destination, buffer.get(), count) == count);
        done = count == 0;
        if (!QV_io_close(destination)) done = false;  // closing can fail, for example if the disk is full
    }
    QV_io_close(source);
    return done;
}

int QV_io_replace(const char* path, const char* temporaryPath, const void* bytes, std::int64_t length) {
    const int file = ::open(temporaryPath, openFlags(QV_IO_WRITE | QV_IO_CREATE | QV_IO_TRUNCATE), 0600);
    const bool written = QV_io_write(file, bytes, length) == length && QV_io_flush(file);
    if (!QV_io_close(file) || !written || std::rename(temporaryPath, path) != 0) {
        const int reason = errno;
        QV_io_remove(temporaryPath);
        errno = reason;
        return 0;
    }
    // Sync the folder too, so that the rename survives a power failure. Ignore errors, because some file
    // systems can't sync folders.
    const int folder = QV_io_open((std::filesystem::path(path).parent_path() / ".").c_str(), QV_IO_READ);
    QV_io_flush(folder);
    QV_io_close(folder);
    return 1;
}

qv_io_dir_t::~qv_io_dir_t() {
    if (stream) ::closedir(stream);
}

int QV_io_opendir(const char* path, qv_io_dir_t* directory, _qv_io_dir_item_t* item) {
    if (!path || !directory || !item) return 0;
    if (directory->stream) QV_io_closedir(directory);
    directory->stream = ::opendir(path);
    if (!directory->stream) return 0;
    if (QV_io_readdir(directory, item)) return 1;
    QV_io_closedir(directory);
    return 0;
}

int QV_io_readdir(qv_io_dir_t* directory, _qv_io_dir_item_t* item) {
    if (!directory || !directory->stream || !item) return 0;
    *item = {};
    errno = 0;
    const dirent* entry = ::readdir(directory->stream);
    if (!entry) return errno == 0;
    item->name = entry->d_name;
    item->kind = kindOf(DTTOIF(entry->d_type));
    // Some file systems don't return the type in `d_type`.
    struct stat found;
    if (entry->d_type == DT_UNKNOWN &&
        ::fstatat(::dirfd(directory->stream), entry->d_name, &found, AT_SYMLINK_NOFOLLOW) == 0) {
        item->kind = kindOf(found.st_mode);
    }
    return 1;
}

int QV_io_closedir(qv_io_dir_t* directory) {
    if (!directory || !directory->stream) return 0;
    DIR* const closing = directory->stream;
    directory->stream = nullptr;
    return ::closedir(closing) == 0;
}

int QV_io_dio_sectorsize(const char* path) {
    return path ? 512 : -1;
}

int QV_io_statfs(const char* path, qv_io_space_t* space) {
    struct statvfs found;
    if (!path || !space || ::statvfs(path, &found) != 0) return 0;
    space->total = static_cast<std::int64_t>(found.f_blocks * found.f_frsize);
    space->available = static_cast<std::int64_t>(found.f_bavail * found.f_frsize);
    space->blockSize = static_cast<std::int64_t>(found.f_bsize);
    return 1;
}

char* QV_vstrftml(char* buffer, std::size_t size) {
    const std::time_t now = std::time(nullptr);
    std::tm local;
    if (buffer && size && ::localtime_r(&now, &local)) {
        std::snprintf(buffer, size, "%d-%02d-%02d %02d:%02d:%02d", local.tm_year + 1900, local.tm_mon + 1,
                      local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec);
    }
    return buffer;
}
