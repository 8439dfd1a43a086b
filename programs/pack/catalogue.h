// All that a folder of sources makes, before any of it is made: the files, and the assets in each.
#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "pack/assets.h"
#include "pack/dictionary.h"

namespace pack {

// A file of the build: an archive of assets, or one asset by itself.
struct Product {
    std::filesystem::path path;  // from the folder that is built into
    bool isArchive = false;
    std::vector<Asset> assets;
    std::string place;  // the archive without language and ending, or the type of download
};

class Catalogue {
public:
    enum class Layout {
        kGame,  // installed/, downloads/, server/, drawings/ and thai/, as README.md says
        kFlat   // all assets side by side; a folder named *.nty or *.DAT becomes that archive
    };

    // A wrong source is left out and noted, so that the others can still be looked at.
    Catalogue(const std::filesystem::path& sources, Layout layout);
    Catalogue(const Catalogue&) = delete;

    const std::vector<Product>& getProducts() const { return products_; }
    const std::vector<std::string>& getMistakes() const { return mistakes_; }
    const AssetContext& getAssetContext() const { return assetContext_; }
    // The first of that name, or null.
    const Asset* find(const std::string& name) const;
    // What lacks its Thai, and what the dictionary holds for nothing.
    std::vector<std::string> findTranslationFaults() const { return dictionary_.findFaults(texts_); }

private:
    void readInstalled(const std::filesystem::path& folder);
    void readDownloads(const std::filesystem::path& folder);
    void readLoose(const std::filesystem::path& folder, const std::filesystem::path& goal, Layout layout);
    void addArchive(const std::filesystem::path& folder, const std::filesystem::path& path,
                    const std::string& place);
    // Of a file, or of all files below a folder.
    std::vector<Asset> collect(const std::filesystem::path& source);
    void index();

    // catalogue_thai.cpp
    void addThai();
    // Fills texts_. The assets that read otherwise in Thai.
    std::set<const Asset*> gatherWords();
    Product wordsForServer() const;

    AssetContext assetContext_;
    Dictionary dictionary_;
    std::map<std::string, std::string> texts_;  // all that a player reads, with where it first stands
    std::vector<Product> products_;
    std::map<std::string, const Asset*> byName_;
    std::vector<std::string> mistakes_;
};

}  // namespace pack
