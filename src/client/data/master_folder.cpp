#include "client/data/master_folder.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <vector>

#include "framework/core/archive/pool_files.h"
#include "framework/core/container/nty_reader.h"
#include "framework/core/io/directory.h"

namespace {

std::string pathOf(const std::string& folder) {
    return tamselBase::IO::Directory::getIMP()->getCachePath() + folder;
}

// Returns the files sorted by name, because a table may continue in the next file, and file systems list
// files in any order.
std::vector<std::string> sortedFilesIn(const std::string& folder) {
    std::vector<std::string> names = tamselBase::util::GNP::filesIn(pathOf(folder));
    std::ranges::sort(names);
    return names;
}

void readEachOnce(const std::vector<std::string>& names, const MasterFileHandler& handler) {
    std::set<std::string_view> seen;
    for (const std::string& name : names) {
        if (!seen.insert(name).second) continue;
        if (const JSON::Document file = JSON::parseFile(name)) handler(file);
    }
}

}  // namespace

void readMasterData(const std::string& folder, const MasterFileHandler& handler) {
    constexpr std::string_view kExtension = ".json";
    std::vector<std::string> names;
    for (const std::string& file : sortedFilesIn(folder))
        if (const std::size_t at = file.find(kExtension); at != std::string::npos)
            names.push_back(file.substr(0, at + kExtension.size()));
    readEachOnce(names, handler);
}

void readMasterContainers(const std::string& folder, const MasterFileHandler& handler) {
    std::vector<std::string> titles;
    for (const std::string& file : sortedFilesIn(folder)) {
        if (!file.ends_with(".nty")) continue;
        tamselBase::Data::NtyReader container;
        container.open((pathOf(folder) + file).c_str(), nullptr);  // fails if the container is corrupt
        for (unsigned i = 0; i < container.getSegmentCount(); ++i)
            titles.push_back(container.getSegment(i)->title);
    }
    readEachOnce(titles, handler);
}
