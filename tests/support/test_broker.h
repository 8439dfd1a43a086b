// A real MQTT broker on this machine, with its own port. Tests can kill and restart it.
#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "support/reserved_port.h"
#include "support/temporary_folder.h"

extern char** environ;

class TestBroker {
public:
    // `settings` contains lines for the broker's configuration file.
    explicit TestBroker(const std::string& settings = "allow_anonymous true") {
        configure(settings);
        start();
    }
    ~TestBroker() { kill(); }

    std::string url() const { return "mqtt://" + address(); }
    std::string address() const { return "127.0.0.1:" + std::to_string(port_.number()); }
    std::filesystem::path folder() const { return folder_; }

    // Changes the settings. They take effect at the next start.
    void configure(const std::string& settings) {
        std::ofstream(folder_ / "broker.conf") << "listener " << port_.number() << " 127.0.0.1\nuser root\n"
                                               << settings << "\n";
    }
    // Creates a password file with this user. Use it for the setting `password_file`.
    void writePasswords(const std::string& file, const std::string& user, const std::string& password) {
        const std::string path = folder_ / file;
        const pid_t tool = run({"mosquitto_passwd", "-b", "-c", path, user, password});
        waitpid(tool, nullptr, 0);
    }

    // Starts the broker and waits until it accepts connections.
    void start() {
        process_ = run({"mosquitto", "-c", folder_ / "broker.conf"});
        while (!accepts()) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    void kill() {
        if (process_ <= 0) return;
        ::kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
        process_ = -1;
    }

private:
    static sockaddr_in loopback(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }
    bool accepts() const {
        const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in address = loopback(port_.number());
        const bool connected =
            ::connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
        ::close(socket);
        return connected;
    }
    pid_t run(std::vector<std::string> words) const {
        std::vector<char*> arguments;
        for (std::string& word : words) arguments.push_back(word.data());
        arguments.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addopen(&actions, 1, "/dev/null", O_WRONLY, 0);
        posix_spawn_file_actions_addopen(&actions, 2, (folder_ / "log").c_str(),
                                         O_WRONLY | O_CREAT | O_APPEND, 0600);
        pid_t process = -1;
        // Look in /usr/sbin first, because it isn't in every user's PATH.
        const std::string system = "/usr/sbin/" + words[0];
        const char* program = access(system.c_str(), X_OK) == 0 ? system.c_str() : words[0].c_str();
        const int failure = posix_spawnp(&process, program, &actions, nullptr, arguments.data(), environ);
        posix_spawn_file_actions_destroy(&actions);
        if (failure != 0) std::abort();  // the package mosquitto isn't installed
        return process;
    }

    const TemporaryFolder temporary_;
    const std::filesystem::path folder_ = temporary_.path();
    const ReservedPort port_;
    pid_t process_ = -1;
};
