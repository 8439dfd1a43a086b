#include "pack/folder.h"

#include <vector>

#include "pack/animation.h"
#include "pack/archive.h"
#include "pack/files.h"

namespace fs = std::filesystem;

namespace pack {

namespace {

class PassingFolder {
public:
    explicit PassingFolder(fs::path path) : path_(std::move(path)) { fs::remove_all(path_); }
    ~PassingFolder() {
        std::error_code ignored;
        fs::remove_all(path_, ignored);
    }
    const fs::path& path() const { return path_; }

private:
    const fs::path path_;
};

void packArchive(const fs::path& sources, const fs::path& archive) {
    const PassingFolder members(archive.string() + ".members");
    packFolder(sources, members.path());
    writeArchive(readMembers(members.path()), archive, "resource");
}

}  // namespace

void packFolder(const fs::path& sources, const fs::path& assets) {
    fs::create_directories(assets);
    std::vector<fs::path> animations;  // they come last: they look at the pictures
    for (fs::recursive_directory_iterator entry(sources), end; entry != end; ++entry) {
        const fs::path& source = entry->path();
        fs::path asset = assets / source.filename();
        if (entry->is_directory() && isArchiveName(source)) {
            packArchive(source, asset);
            entry.disable_recursion_pending();
        }
        if (!entry->is_regular_file()) continue;
        if (source.extension() == ".svg") {
            drawPicture(source, asset.replace_extension(".png"));
        } else if (source.extension() == ".notes") {
            writeFile(asset.replace_extension(".ogg"), playNotes(readFile(source), source.string()));
        } else if (source.extension() == ".anim") {
            animations.push_back(source);
        } else {
            fs::copy_file(source, asset, fs::copy_options::overwrite_existing);
        }
    }
    for (const fs::path& text : animations) packAnimation(text, assets / text.stem().concat(".ssba"));
}

}  // namespace pack
