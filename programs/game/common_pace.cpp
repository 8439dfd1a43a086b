#include "game/common_pace.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <stdexcept>
#include <thread>

namespace game {

namespace {

constexpr int kSeats = 8;
constexpr std::size_t kFileSize = kSeats * sizeof(std::atomic<double>);
constexpr double kLead = 2.9;        // frames; lets the games draw side by side
constexpr double kRounding = 0.001;  // seconds
constexpr std::chrono::microseconds kBetweenLooks{500};

struct flock lockOn(int seat) {
    return {.l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = seat, .l_len = 1, .l_pid = 0};
}

bool takeSeat(int file, int seat) {
    struct flock lock = lockOn(seat);
    return ::fcntl(file, F_OFD_SETLK, &lock) == 0;
}

bool isTakenByAnother(int file, int seat) {
    struct flock lock = lockOn(seat);
    return ::fcntl(file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

}  // namespace

CommonPace::CommonPace(const std::filesystem::path& file)
    : file_(::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    while (seat_ < kSeats && !takeSeat(file_, seat_)) ++seat_;
    void* const shared = seat_ < kSeats && ::ftruncate(file_, kFileSize) == 0
                             ? ::mmap(nullptr, kFileSize, PROT_READ | PROT_WRITE, MAP_SHARED, file_, 0)
                             : MAP_FAILED;
    if (shared == MAP_FAILED) {
        ::close(file_);
        throw std::runtime_error("There is no room for this game in " + file.string());
    }
    times_ = static_cast<std::atomic<double>*>(shared);
    if (const std::vector<double> others = timesOfOthers(); !others.empty())
        times_[seat_] = std::ranges::max(others);
}

CommonPace::~CommonPace() {
    ::munmap(times_, kFileSize);
    ::close(file_);
}

std::vector<double> CommonPace::timesOfOthers() const {
    std::vector<double> times;
    for (int seat = 0; seat < kSeats; ++seat)
        if (isTakenByAnother(file_, seat)) times.push_back(times_[seat]);
    return times;
}

void CommonPace::step(double seconds) {
    const double own = times_[seat_];
    while (std::ranges::any_of(timesOfOthers(), [&](double other) { return other < own - kLead * seconds; }))
        std::this_thread::sleep_for(kBetweenLooks);
    times_[seat_] = own + seconds;
}

bool CommonPace::isBehind() const {
    return std::ranges::any_of(timesOfOthers(),
                               [&](double other) { return other > times_[seat_] + kRounding; });
}

}  // namespace game
