// A program that runs beside this one and never outlives the thread that has started it.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace server {

class ChildProcess {
public:
    // Descriptors that take the place of the standard ones; -1 keeps ours.
    struct Streams {
        int input = -1, output = -1, errors = -1;
    };

    // The first word is the program's path.
    ChildProcess(std::vector<std::string> command, Streams streams);
    ~ChildProcess() { kill(); }
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    bool isRunning();
    // Its exit code, or -1 when a signal has ended it.
    int wait();
    void kill();

private:
    void collect(int waitOptions);

    pid_t id_;  // 0 when it has ended
    int exitCode_ = -1;
};

// This process becomes that program; returns only when it can't.
void execProgram(std::vector<std::string> command);

}  // namespace server
