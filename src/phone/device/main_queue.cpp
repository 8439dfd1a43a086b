#include "phone/device/main_queue.h"

#include <algorithm>

namespace phone::device {

void MainQueue::post(std::function<void()> task) {
    const std::lock_guard lock(mutex_);
    tasks_.push_back({std::chrono::milliseconds::min(), std::move(task)});
}

void MainQueue::postAfter(std::chrono::milliseconds delay, std::function<void()> task) {
    const auto due = clock_() + delay;
    const std::lock_guard lock(mutex_);
    tasks_.push_back({due, std::move(task)});
}

void MainQueue::runPass() {
    const auto now = clock_();
    std::vector<Task> due;
    {
        const std::lock_guard lock(mutex_);
        const auto later = std::stable_partition(tasks_.begin(), tasks_.end(),
                                                 [&](const Task& task) { return task.due <= now; });
        due.assign(std::make_move_iterator(tasks_.begin()), std::make_move_iterator(later));
        tasks_.erase(tasks_.begin(), later);
    }
    for (const Task& task : due) {
        const java::LocalFrame frame(machine_);
        task.run();
    }
}

bool MainQueue::anyDue() const {
    const auto now = clock_();
    const std::lock_guard lock(mutex_);
    return std::ranges::any_of(tasks_, [now](const Task& task) { return task.due <= now; });
}

}  // namespace phone::device
