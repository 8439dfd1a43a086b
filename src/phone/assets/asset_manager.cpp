#include "phone/assets/asset_manager.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "phone/log/android_log.h"

namespace fs = std::filesystem;

namespace {

constexpr char kTag[] = "Assets";

class Descriptor {
public:
    explicit Descriptor(int number = -1) : number_(number) {}
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    ~Descriptor() {
        if (number_ >= 0) ::close(number_);
    }
    int number() const { return number_; }
    int release() { return std::exchange(number_, -1); }

    // The same file with a position of its own, also when its name is gone.
    Descriptor reopened() const {
        const std::string path = "/proc/self/fd/" + std::to_string(number_);
        return Descriptor(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    }

private:
    int number_;
};

struct Place {
    off_t start;
    off_t length;
};

off_t readAt(int descriptor, void* buffer, std::size_t count, off_t offset) {
    ssize_t got;
    do got = ::pread(descriptor, buffer, count, offset);
    while (got < 0 && errno == EINTR);
    return got;
}

}  // namespace

struct AAsset {
    Descriptor file;
    Place place;
    off_t position = 0;
};

struct AAssetManager {
    fs::path folder;
    Descriptor joined;  // all assets in one file; none = each in its own
    std::map<std::string, Place, std::less<>> places;
};

namespace phone::assets {

namespace {

class ManagerObject final : public java::Object {
public:
    using Object::Object;
    AAssetManager manager;
};

void join(AAssetManager& manager) {
    std::string path = (fs::temp_directory_path() / "assets-XXXXXX").string();
    manager.joined = Descriptor(::mkstemp(path.data()));
    ::unlink(path.c_str());

    std::vector<fs::path> files;
    for (const auto& entry : fs::recursive_directory_iterator(manager.folder)) {
        if (entry.is_regular_file()) files.push_back(entry.path());
    }
    std::ranges::sort(files);

    std::vector<char> block(1 << 20);
    off_t end = 0;
    const auto write = [&](std::size_t count) {
        if (::pwrite(manager.joined.number(), block.data(), count, end) != static_cast<ssize_t>(count))
            throw std::system_error(errno, std::generic_category(), "joining the assets in " + path);
        end += static_cast<off_t>(count);
    };
    for (const fs::path& file : files) {
        // Other bytes between the assets, so that reading past either end shows.
        std::ranges::fill(block, '\xA5');
        write(end % 2 ? 34 : 33);
        const Descriptor source(::open(file.c_str(), O_RDONLY | O_CLOEXEC));
        const off_t start = end;
        for (off_t got; (got = readAt(source.number(), block.data(), block.size(), end - start)) > 0;)
            write(static_cast<std::size_t>(got));
        manager.places[file.lexically_relative(manager.folder).string()] = {start, end - start};
    }
}

}  // namespace

java::Ref createManager(java::Machine& machine, const fs::path& folder, Storage storage) {
    auto object = std::make_shared<ManagerObject>(machine.define("android/content/res/AssetManager"));
    object->manager.folder = folder;
    if (!fs::is_directory(folder))
        log::error(kTag, "no folder of assets at " + folder.string() + "; the game finds none of them");
    else if (storage == Storage::oneFile)
        join(object->manager);
    return object;
}

}  // namespace phone::assets

AAssetManager* AAssetManager_fromJava(JNIEnv* environment, jobject manager) {
    if (!environment || !manager) return nullptr;
    JavaVM* vm = nullptr;
    environment->GetJavaVM(&vm);
    const phone::java::Ref object = vm->machine.load()->resolve(manager, "AAssetManager_fromJava");
    auto* const found = dynamic_cast<phone::assets::ManagerObject*>(object.get());
    return found ? &found->manager : nullptr;
}

AAsset* AAssetManager_open(AAssetManager* manager, const char* name, int) {
    if (!manager || !name || !*name) return nullptr;
    if (manager->joined.number() >= 0) {
        const auto found = manager->places.find(name);
        return found == manager->places.end() ? nullptr
                                              : new AAsset{manager->joined.reopened(), found->second};
    }
    const fs::path relative(name);
    if (relative.is_absolute() || std::ranges::find(relative, "..") != relative.end()) return nullptr;
    Descriptor file(::open((manager->folder / relative).c_str(), O_RDONLY | O_CLOEXEC));
    struct stat facts {};
    if (file.number() < 0 || ::fstat(file.number(), &facts) != 0 || !S_ISREG(facts.st_mode)) return nullptr;
    return new AAsset{std::move(file), {0, facts.st_size}};
}

int AAsset_read(AAsset* asset, void* buffer, size_t count) {
    const auto left = static_cast<std::size_t>(AAsset_getRemainingLength(asset));
    const std::size_t wanted = std::min({count, left, std::size_t{INT32_MAX}});
    if (wanted == 0) return 0;
    const off_t got = readAt(asset->file.number(), buffer, wanted, asset->place.start + asset->position);
    if (got > 0) asset->position += got;
    return static_cast<int>(got);
}

off_t AAsset_seek(AAsset* asset, off_t offset, int whence) {
    off_t base = 0;
    if (whence == SEEK_CUR)
        base = asset->position;
    else if (whence == SEEK_END)
        base = asset->place.length;
    else if (whence != SEEK_SET)
        return -1;
    if (offset < -base || offset > asset->place.length - base) return -1;
    return asset->position = base + offset;
}

off_t AAsset_getLength(AAsset* asset) {
    return asset->place.length;
}

off_t AAsset_getRemainingLength(AAsset* asset) {
    return asset->place.length - asset->position;
}

int AAsset_openFileDescriptor(AAsset* asset, off_t* start, off_t* length) {
    *start = asset->place.start;
    *length = asset->place.length;
    return asset->file.reopened().release();
}

void AAsset_close(AAsset* asset) {
    delete asset;
}
