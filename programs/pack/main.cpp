// pack: makes the game's content. Without arguments it tells what it can do.
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>
#include <system_error>

#include "pack/animation.h"
#include "pack/folder.h"

namespace {

std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    if (!file) throw std::runtime_error(path + ": can't be read");
    return bytes;
}

void writeFile(const std::string& path, const std::string& bytes) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    file.close();
    if (!file) throw std::runtime_error(path + ": can't be written");
}

void packAnimation(char** arguments) {
    writeFile(arguments[1], pack::compileAnimation(readFile(arguments[0]), arguments[0]));
}

struct Command {
    const char *name, *arguments, *what;
    int count;
    void (*run)(char** arguments);
};
constexpr Command kCommands[] = {
    {"animation", "IN OUT.ssba", "makes an animation from its text (the form: programs/pack/animation.h)", 2,
     packAnimation},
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
