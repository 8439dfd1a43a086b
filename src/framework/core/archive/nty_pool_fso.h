// A path as the archive pool keeps it: the resolved path with its folder and file name taken apart.
#pragma once

#include <string>

namespace tamselBase::util::GNP {

class NtyPoolFSO {
public:
    static constexpr std::size_t longestPath = 1021;

    NtyPoolFSO() = default;
    explicit NtyPoolFSO(const std::string& path, bool isFolder = false) { voiden(path.c_str(), isFolder); }

    // Takes over a path (cut at 1021 characters). For a folder, folder() is the whole path.
    void voiden(const char* path, bool isFolder);
    // Removes the file. 1 when it was removed, else 0; an asset of the app stays.
    int unlink() const;

    bool isSet() const { return m_isSet; }
    bool isFolder() const { return m_isFolder; }
    // An asset of the app: its name has no "/".
    bool isAsset() const { return m_path.find('/') == std::string::npos; }

    const std::string& path() const { return m_path; }
    const std::string& folder() const { return m_folder; }
    const std::string& fileName() const { return m_fileName; }
    const std::string& rawPath() const { return m_rawPath; }

private:
    std::string m_path;
    std::string m_folder;
    std::string m_fileName;
    std::string m_rawPath;
    bool m_isFolder = false;
    bool m_isSet = false;
};

}  // namespace tamselBase::util::GNP
