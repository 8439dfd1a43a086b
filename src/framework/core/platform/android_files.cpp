// File functions that fall back to the app's assets if a file opened for reading doesn't exist.
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <limits>
#include <memory>

#include "framework/core/platform/android_platform.h"
#include "framework/core/platform/file_primitives.h"
#include "phone/assets/asset_manager.h"

namespace {

std::int64_t lengthOf(int descriptor) {
    const std::int64_t position = QV_io_tell(descriptor);
    const std::int64_t length = QV_io_seek(descriptor, 0, SEEK_END);
    if (position < 0 || length < 0 || QV_io_seek(descriptor, position, SEEK_SET) < 0) return -1;
    return length;
}

AAsset* openAsset(const char* name) {
    AAssetManager* const manager = QV_android_get_context()->assetManager;
    return manager && name ? AAssetManager_open(manager, name, AASSET_MODE_RANDOM) : nullptr;
}

// Closes the asset and opens the larger file that contains it. `file` is limited to the range of the asset.
bool openAssetDescriptor(AAsset* asset, qv_android_io_t& file) {
    off_t start = 0, length = 0;
    const int descriptor = AAsset_openFileDescriptor(asset, &start, &length);
    AAsset_close(asset);
    if (descriptor < 0) return false;
    if (start + length > std::numeric_limits<std::int32_t>::max() ||
        QV_io_seek(descriptor, start, SEEK_SET) < 0) {
        QV_io_close(descriptor);
        return false;
    }
    file.kind = qv_android_io_t::descriptor_file;
    file.descriptor = descriptor;
    file.descriptorRange = {descriptor, static_cast<std::int32_t>(start), static_cast<std::int32_t>(length)};
    file.window = true;
    return true;
}

}  // namespace

qv_android_io_t* QV_android_io_open(const char* path, std::uint32_t flags) {
    auto file = std::make_unique<qv_android_io_t>();
    file->descriptor = QV_io_open(path, flags);
    if (file->descriptor != -1) {
        file->kind = qv_android_io_t::descriptor_file;
        if (flags & QV_IO_DESCRIPTOR) {
            file->descriptorRange = {file->descriptor, 0,
                                     static_cast<std::int32_t>(lengthOf(file->descriptor))};
        }
        return file.release();
    }
    if (!(flags & QV_IO_READ)) return nullptr;
    AAsset* const asset = openAsset(path);
    if (!asset) return nullptr;
    if (flags & QV_IO_DESCRIPTOR) return openAssetDescriptor(asset, *file) ? file.release() : nullptr;
    file->kind = qv_android_io_t::asset_file;
    file->asset = asset;
    return file.release();
}

int QV_android_io_close(qv_android_io_t** file) {
    if (!file || !*file) return 1;
    const std::unique_ptr<qv_android_io_t> closing(*file);
    *file = nullptr;
    if (closing->kind == qv_android_io_t::descriptor_file) QV_io_close(closing->descriptor);
    if (closing->kind == qv_android_io_t::asset_file) AAsset_close(closing->asset);
    return 1;
}

std::int64_t QV_android_io_get_length(qv_android_io_t* file) {
    if (!file || file->kind == qv_android_io_t::none) return -1;
    if (file->kind == qv_android_io_t::asset_file) return AAsset_getLength(file->asset);
    return file->window ? file->descriptorRange.length : lengthOf(file->descriptor);
}

std::int64_t QV_android_io_read(qv_android_io_t* file, void* buffer, std::int64_t length) {
    if (!file || file->kind == qv_android_io_t::none) return -1;
    if (file->kind == qv_android_io_t::asset_file) {
        return AAsset_read(file->asset, buffer, static_cast<std::size_t>(length));
    }
    if (file->window && length > 0) {
        const std::int64_t left = file->descriptorRange.length - QV_android_io_tell(file);
        if (left <= 0) return 0;
        length = std::min(length, left);
    }
    return QV_io_read(file->descriptor, buffer, length);
}

std::int64_t QV_android_io_write(qv_android_io_t* file, const void* buffer, std::int64_t length) {
    if (!file || file->kind != qv_android_io_t::descriptor_file) return -1;
    return QV_io_write(file->descriptor, buffer, length);
}

std::int64_t QV_android_io_seek(qv_android_io_t* file, std::int64_t offset, int whence) {
    if (!file || file->kind == qv_android_io_t::none) return -1;
    if (file->kind == qv_android_io_t::asset_file) return AAsset_seek(file->asset, offset, whence);
    if (!file->window) return QV_io_seek(file->descriptor, offset, whence);
    if (whence == SEEK_CUR) offset += QV_android_io_tell(file);
    if (whence == SEEK_END) offset += file->descriptorRange.length;
    if (offset < 0) return -1;
    const std::int64_t start = file->descriptorRange.start;
    const std::int64_t position = QV_io_seek(file->descriptor, start + offset, SEEK_SET);
    return position < 0 ? -1 : position - start;
}

std::int64_t QV_android_io_tell(qv_android_io_t* file) {
    if (!file || file->kind == qv_android_io_t::none) return -1;
    if (file->kind == qv_android_io_t::asset_file) {
        return AAsset_getLength(file->asset) - AAsset_getRemainingLength(file->asset);
    }
    const std::int64_t position = QV_io_tell(file->descriptor);
    return file->window && position >= 0 ? position - file->descriptorRange.start : position;
}

int QV_android_dir_exists(const char* path) {
    if (!path) return 0;
    if (QV_io_exists(path)) return 1;
    if (std::strchr(path, '/')) return 0;
    AAsset* const asset = openAsset(path);
    if (!asset) return 0;
    AAsset_close(asset);
    return 1;
}

int QV_android_dir_stat(const char* path, std::uint32_t* kind) {
    qv_io_stat_t stat;
    if (!kind) return 0;
    if (QV_io_stat(path, &stat)) {
        *kind = stat.kind;
        return 1;
    }
    if (!QV_android_dir_exists(path)) return 0;
    *kind = QV_IO_KIND_FILE;
    return 1;
}
