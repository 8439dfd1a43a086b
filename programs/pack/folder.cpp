#include "pack/folder.h"

#include <map>
#include <stdexcept>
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
    std::map<fs::path, fs::path> sourceOf;
    std::vector<fs::path> animations;  // assets; they come last: they look at the pictures
    for (fs::recursive_directory_iterator entry(sources), end; entry != end; ++entry) {
        const fs::path& source = entry->path();
        const bool isArchive = entry->is_directory() && isArchiveName(source);
        if (isArchive) entry.disable_recursion_pending();
        if (!isArchive && !entry->is_regular_file()) continue;

        const std::string ending = source.extension();
        fs::path asset = assets / source.filename();
        if (ending == ".svg") asset.replace_extension(".png");
        if (ending == ".notes") asset.replace_extension(".ogg");
        if (ending == ".anim") asset.replace_extension(".ssba");
        if (const auto [known, isNew] = sourceOf.emplace(asset, source); !isNew)
            throw std::runtime_error(source.string() + ": would take the place of what is made of " +
                                     known->second.string());
        if (isArchive)
            packArchive(source, asset);
        else if (ending == ".svg")
            drawPicture(source, asset);
        else if (ending == ".notes")
            writeFile(asset, playNotes(readFile(source), source.string()));
        else if (ending == ".anim")
            animations.push_back(asset);
        else
            fs::copy_file(source, asset, fs::copy_options::overwrite_existing);
    }
    for (const fs::path& asset : animations) packAnimation(sourceOf[asset], asset);
}

}  // namespace pack
