// The program `pack`, which builds the game's content (README.md). Without arguments, it lists its commands.
#include <cstdio>
#include <exception>
#include <string>
#include <vector>

#include "pack/archive.h"
#include "pack/build.h"
#include "pack/files.h"
#include "pack/mistake.h"
#include "pack/parallel.h"
#include "pack/preview.h"
#include "pack/requirements.h"

namespace fs = std::filesystem;
using namespace pack;

namespace {

using Arguments = std::vector<std::string>;
using Layout = Catalogue::Layout;

// Returns the content folder of the current checkout.
fs::path findContent() {
    for (fs::path folder = fs::current_path(); folder.has_relative_path(); folder = folder.parent_path())
        if (fs::exists(folder / "content/service.settings")) return fs::relative(folder / "content");
    throw Mistake("call this within a checkout: there is no folder \"content\" here");
}

// Returns the content, for commands that only read it. Errors in its sources are printed, but the command
// continues.
const Catalogue& content() {
    static const Catalogue catalogue(findContent(), Layout::kGame);
    [[maybe_unused]] static const bool mentioned = [] {
        for (const std::string& mistake : catalogue.getMistakes())
            std::fprintf(stderr, "%s\n", mistake.c_str());
        return true;
    }();
    return catalogue;
}

std::string makeForUser(const Asset& asset) {
    return make(asset, Cache::forCurrentUser());
}

void buildContent(const Arguments& a) {
    const Cache cache = Cache::forCurrentUser();
    if (build(Catalogue(a[0], Layout::kGame), a[1], fs::path(a[1]) / "content.made", cache))
        cache.removeUnused();
}

void buildFolder(const Arguments& a) {
    build(Catalogue(a[0], Layout::kFlat), a[1], a[2], Cache::forCurrentUser());
}

void writeSheet(const Arguments& a) {
    const double zoom = a.size() > 2 ? Value(a[2]).number() : 1;
    writeFile(a[1], contactSheet(select(content(), a[0]), zoom, content(), Cache::forCurrentUser()));
}

void writeStrip(const Arguments& a) {
    std::vector<int> frames;
    for (const std::string& frame : itemsOf(a.size() > 2 ? a[2] : ""))
        frames.push_back(int(Value(frame).number()));
    writeFile(a[1], filmStrip(*select(content(), a[0])[0], frames, content(), Cache::forCurrentUser()));
}

void writeLoose(const Arguments& a) {
    auto assets = select(content(), a[0]);
    std::erase_if(assets,
                  [](const Asset* asset) { return !asset->isThai && content().find(asset->name) != asset; });
    throwAll(inParallel(assets.size(), [&](std::size_t i) {
        writeFile(fs::path(a[1]) / (assets[i]->isThai ? "th" : "") / assets[i]->name,
                  makeForUser(*assets[i]));
    }));
}

void showText(const Arguments& a) {
    const Asset& asset = *select(content(), a[0])[0];
    std::fputs((asset.expand ? asset.expand().text : makeForUser(asset)).c_str(), stdout);
}

void report(const std::vector<std::string>& faults) {
    for (const std::string& fault : faults) std::puts(fault.c_str());
    std::fflush(stdout);
    if (!faults.empty()) throw Mistake(std::to_string(faults.size()) + " faults");
}

void check(const Arguments& a) {
    report(findFaults(Catalogue(findContent(), Layout::kGame), findContent() / "required", makeForUser,
                      a.empty() ? "*" : a[0]));
}

struct Command {
    const char *name, *arguments, *what;
    std::size_t minimum, maximum;
    void (*run)(const Arguments&);
};
constexpr Command kCommands[] = {
    {"content", "SOURCES BUILD", "makes the game's archives, the downloads and the server's data", 2, 2,
     buildContent},
    {"folder", "SOURCES ASSETS RECORD", "makes loose assets; RECORD remembers them", 3, 3, buildFolder},
    {"archive", "FOLDER ARCHIVE KEY",
     "writes an archive; KEY is \"resource\" for what the game reads, or \"plain\"", 3, 3,
     [](const Arguments& a) { writeArchive(readMembers(a[0]), a[1], a[2]); }},
    {"check", "[PATTERN]", "what is missing or wrong, of these names or this archive", 0, 1, check},
    {"thai", "", "what lacks its Thai, and what the dictionary holds for nothing", 0, 0,
     [](const Arguments&) { report(content().findTranslationFaults()); }},
    {"sheet", "WHAT OUT.png [ZOOM]", "a contact sheet of a source file, a folder or a pattern of names", 2, 3,
     writeSheet},
    {"strip", "NAME.ssba OUT.png [0,5,12]", "frames of an animation, with its cues", 2, 3, writeStrip},
    {"make", "WHAT FOLDER", "the assets as loose files, the Thai ones in th/", 2, 2, writeLoose},
    {"show", "NAME", "the text that an asset's template gives", 1, 1, showText},
};

}  // namespace

int main(int count, char** words) try {
    for (const Command& command : kCommands) {
        if (count < 2 || std::string(words[1]) != command.name) continue;
        const Arguments arguments(words + 2, words + count);
        if (arguments.size() < command.minimum || arguments.size() > command.maximum) break;
        command.run(arguments);
        return 0;
    }
    for (const Command& command : kCommands)
        std::fprintf(stderr, "pack %s %s\n    %s\n", command.name, command.arguments, command.what);
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
