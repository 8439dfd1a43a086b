// What each kind of source file becomes: the names of its assets, and how each is made when it is wanted.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "pack/cache.h"
#include "pack/template.h"

namespace pack {

struct Asset {
    std::string name;
    std::filesystem::path source;
    std::optional<Size> size;  // of a picture
    // The text that it is made from; empty for a file that is taken as it is. Any thread.
    std::function<ExpandedText()> expand;
    // Cheap beside the making itself. Any thread.
    std::function<Recipe()> prepare;
    // The English that a player reads in it; empty where there can be none. Any thread.
    std::function<std::vector<std::string>()> words = {};
    bool isThai = false;
    std::string container = {};  // that its row names; empty where it names none
};

// What making an asset needs beside its source. Outlives the assets.
struct AssetContext {
    const Drawings drawings;
    const PictureSizes pictureSizes;
};

// With a dictionary, in Thai.
std::vector<Asset> assetsOf(const std::filesystem::path& source, const Dictionary* dictionary,
                            const AssetContext& assetContext);

// Stands for pack's own code that writes archives, as a recipe's key stands for the code that makes an asset.
std::string archiveCode();

// "tab_{state=on,off}_{n=1..2}.png": every name that it stands for, with the values that it took.
std::vector<std::pair<std::string, Values>> namesOf(const std::string& pattern, const Scope& scope);

}  // namespace pack
