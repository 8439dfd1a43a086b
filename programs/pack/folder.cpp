#include "pack/folder.h"

#include <vector>

#include "pack/animation.h"
#include "pack/files.h"

namespace fs = std::filesystem;

namespace pack {

void packFolder(const fs::path& sources, const fs::path& assets) {
    fs::create_directories(assets);
    std::vector<fs::path> animations;  // they come last: they look at the pictures
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(sources)) {
        if (!entry.is_regular_file()) continue;
        const fs::path& source = entry.path();
        fs::path asset = assets / source.filename();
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
