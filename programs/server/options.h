// What can be asked of the server when it starts.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "server/frame/switches.h"

namespace server {

struct Options {
    std::filesystem::path settings;  // file
    std::filesystem::path state;     // folder
    std::filesystem::path content;   // the folder that holds downloads/ and server_data/
    std::string address = "127.0.0.1";
    Switches switches = {};
    bool help = false, broker = true, readsOrders = false;
    std::vector<std::string> game = {};  // a command
};

// Throws std::runtime_error with a sentence for the player.
Options readOptions(const std::vector<std::string>& arguments);

std::string helpText();

}  // namespace server
