// The app's folders, and what can be done with files and folders from outside.
//
//     Finder finder;
//     for (bool more = Directory::getIMP()->findOpen(finder, folder); more; more = finder.next())
//         if (finder.item().isFile()) ...
#pragma once

#include <cstdint>
#include <string>

#include "framework/core/platform/file_primitives.h"

namespace tamselBase::IO {

// One moment, as seconds since the epoch and as local time.
struct tagQV_FILETIME_ENTRY_T {
    bool filled = false;
    std::int64_t seconds = 0;
    int second = 0, minute = 0, hour = 0, day = 0;
    int month = 0;  // 1 to 12
    int year = 0;   // four digits
    int dayOfWeek = 0, dayOfYear = 0, daylightSaving = 0;
};

struct tagQV_FILETIME_T {
    tagQV_FILETIME_ENTRY_T statusChange, modification, access;
};

// An entry of a folder.
class DirectoryItem {
public:
    explicit DirectoryItem(std::string folder) : folder_(std::move(folder)) {}

    // Takes the name over, at most 1023 characters; gives the kind bits.
    std::uint32_t parse(const _qv_io_dir_item_t* item);

    const std::string& name() const { return name_; }
    const std::string& fullPath() const { return fullPath_; }  // at most 1022 characters
    std::uint32_t kind() const { return kind_; }
    bool isFile() const { return kind_ == QV_IO_KIND_FILE; }
    bool isDirectory() const { return kind_ == QV_IO_KIND_DIRECTORY; }

private:
    std::string folder_;  // ends with "/"
    std::string name_;
    std::string fullPath_;
    std::uint32_t kind_ = 0;
};

// A folder listing in progress, filled by findOpen. "." and ".." are entries like any other.
class Finder {
public:
    // False at the end.
    bool next();
    bool atEnd() const { return atEnd_; }
    const DirectoryItem& item() const { return item_; }

private:
    friend class Directory;

    bool atEnd_ = true;
    qv_io_dir_t directory_;
    DirectoryItem item_{""};
};

class Directory {
public:
    class IMP {
    public:
        // The app's files folder with "/Documents" and "/Cache" below it, made when missing. 1 when all
        // three are there.
        int initialize(const char* filesFolder);

        const char* getLocalStoragePath() const { return localStorage_.c_str(); }
        const char* getCachePath() const { return cache_.c_str(); }
        const char* getDocumentsPath() const { return documents_.c_str(); }
        const char* getAssetPath() const { return ""; }

        bool exists(const char* path) const;
        // Kind bits of file_primitives.h; 0 when unknown.
        std::uint32_t getType(const char* path) const;
        bool isAsset(const char* path) const;
        // Null when the path can't be examined.
        tagQV_FILETIME_T* getTimestamp(const char* path, tagQV_FILETIME_T* times) const;
        // A file, or an empty folder. 1 or 0, as the next two.
        int remove(const char* path) const;
        int createDirectory(const char* path) const;
        // Opens the folder on its first entry.
        int findOpen(Finder& finder, const char* path) const;

    private:
        std::string localStorage_;
        std::string cache_;
        std::string documents_;
    };

    static IMP* getIMP();
};

// The start-up's step: the app's folders below the phone's files folder, and the mark "kolvan.sign" in the
// cache folder, which the app's Java side may look for.
void prepareAppFolders();

}  // namespace tamselBase::IO
