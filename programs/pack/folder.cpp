#include "pack/folder.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

namespace fs = std::filesystem;

namespace pack {

void packFolder(const fs::path& sources, const fs::path& assets) {
    fs::create_directories(assets);
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(sources)) {
        if (!entry.is_regular_file()) continue;
        const fs::path& source = entry.path();
        fs::path asset = assets / source.filename();
        if (source.extension() == ".svg") {
            drawPicture(source, asset.replace_extension(".png"));
        } else if (source.extension() == ".notes") {
            std::ifstream file(source);
            const std::string notes{std::istreambuf_iterator<char>(file), {}};
            std::ofstream sound(asset.replace_extension(".ogg"), std::ios::binary);
            sound << playNotes(notes, source.string());
            sound.close();
            if (!sound) throw std::runtime_error(asset.string() + ": can't be written");
        } else {
            fs::copy_file(source, asset, fs::copy_options::overwrite_existing);
        }
    }
}

}  // namespace pack
