// A path as the archive pool keeps it: the resolved path with its folder and file name taken apart.
#pragma once

#include <string>

namespace tamselBase::util::GNP {

class NtyPoolFSO {
public:
    static constexpr std::size_t kMaxPathLength = 1021;

    NtyPoolFSO() = default;
    explicit NtyPoolFSO(const std::string& path, bool isFolder = false) { voiden(path.c_str(), isFolder); }

    // Takes over a path (cut at 1021 characters). For a folder, folder() is the whole path.
    void voiden(const char* path, bool isFolder);
    // Removes the file. 1 when it was removed, else 0; an asset of the app stays.
    int unlink() const;

    bool isSet() const { return isSet_; }
    // An asset of the app: its name has no "/".
    bool isAsset() const { return path_.find('/') == std::string::npos; }

    const std::string& path() const { return path_; }
    const std::string& folder() const { return folder_; }
    const std::string& fileName() const { return fileName_; }

private:
    std::string path_;
    std::string folder_;
    std::string fileName_;
    bool isSet_ = false;
};

}  // namespace tamselBase::util::GNP
