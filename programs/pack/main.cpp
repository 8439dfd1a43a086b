// pack: makes the game's content. Without arguments it tells what it can do.
#include <cstdio>
#include <exception>
#include <string>

#include "pack/animation.h"
#include "pack/archive.h"
#include "pack/folder.h"

namespace {

struct Command {
    const char *name, *arguments, *what;
    int count;
    void (*run)(char** arguments);
};
constexpr Command kCommands[] = {
    {"animation", "IN OUT.ssba", "makes an animation from its text (the form: programs/pack/animation.h)", 2,
     [](char** arguments) { pack::packAnimation(arguments[0], arguments[1]); }},
    {"archive", "FOLDER ARCHIVE KEY",
     "writes an archive; KEY is \"resource\" for what the game reads, or \"plain\"", 3,
     [](char** arguments) {
         pack::writeArchive(pack::readMembers(arguments[0]), arguments[1], arguments[2]);
     }},
    {"folder", "SOURCES ASSETS", "makes assets of a folder of sources (the kinds: programs/pack/folder.h)", 2,
     [](char** arguments) { pack::packFolder(arguments[0], arguments[1]); }},
};

}  // namespace

int main(int count, char** arguments) try {
    for (const Command& command : kCommands) {
        if (count - 2 != command.count || std::string(arguments[1]) != command.name) continue;
        command.run(arguments + 2);
        return 0;
    }
    for (const Command& command : kCommands)
        std::fprintf(stderr, "pack %s %s\n    %s\n", command.name, command.arguments, command.what);
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
