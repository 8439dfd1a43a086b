#include "client/data/master_folder.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <vector>

#include "framework/core/container/nty_reader.h"
#include "framework/core/io/directory.h"

namespace {

using tamselBase::IO::Directory;
using tamselBase::IO::DirectoryItem;

// By name: tables go on from file to file, and a file system lists in an order of its own.
std::vector<DirectoryItem> entriesOf(const std::string& folder) {
    const std::string path = Directory::getIMP()->getCachePath() + folder;
    std::vector<DirectoryItem> entries;
    tamselBase::IO::Finder finder;
    for (bool more = Directory::getIMP()->findOpen(finder, path.c_str()); more; more = finder.next())
        entries.push_back(finder.item());
    std::ranges::sort(entries, {}, &DirectoryItem::name);
    return entries;
}

void readEachOnce(const std::vector<std::string>& names, const MasterFileHandler& handler) {
    std::set<std::string_view> seen;
    for (const std::string& name : names) {
        if (!seen.insert(name).second) continue;
        if (const JSON::Document file = JSON::parseFile(name)) handler(file);
    }
}

}  // namespace

void readMasterFolder(const std::string& folder, const MasterFileHandler& handler) {
    constexpr std::string_view kEnding = ".json";
    std::vector<std::string> names;
    for (const DirectoryItem& entry : entriesOf(folder))
        if (const std::size_t at = entry.name().find(kEnding); at != std::string::npos)
            names.push_back(entry.name().substr(0, at + kEnding.size()));
    readEachOnce(names, handler);
}

void readMasterContainers(const std::string& folder, const MasterFileHandler& handler) {
    std::vector<std::string> titles;
    for (const DirectoryItem& entry : entriesOf(folder)) {
        if (!entry.isFile() || !entry.name().ends_with(".nty")) continue;
        tamselBase::Data::NtyReader container;
        container.open(entry.fullPath().c_str(), nullptr);  // a damaged one has no members
        for (unsigned i = 0; i < container.getSegmentCount(); ++i)
            titles.push_back(container.getSegment(i)->title);
    }
    readEachOnce(titles, handler);
}
