// Simulates a full disk. After `fillDisk(true)`, this process can't write to any file until `fillDisk(false)`
// is called.
#pragma once

#include <sys/resource.h>

#include <csignal>

inline void fillDisk(bool isFull) {
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    room.rlim_cur = isFull ? 0 : room.rlim_max;
    setrlimit(RLIMIT_FSIZE, &room);
}
