// Who hears of streams that begin and end, and the list of them. The calls come from several threads, while
// the GL thread registers and removes listeners.
// Offered by the library; this game does not call it.
#pragma once

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace tamselApp::sound {

class QXPort;

// Called on the GL thread or on one of the sound output's; only sets flags there.
class IQXSoundEventListener {
public:
    virtual ~IQXSoundEventListener() = default;
    virtual void beganStream(QXPort* port) {}
    virtual void doneStream(QXPort* port) = 0;
};

class SoundListeners {
public:
    // Ignores null and one that is there already.
    void add(IQXSoundEventListener* listener) {
        const std::lock_guard lock(mutex_);
        if (listener && std::ranges::find(listeners_, listener) == listeners_.end())
            listeners_.push_back(listener);
    }

    // No call comes afterwards: it waits for one that another thread is in.
    void remove(IQXSoundEventListener* listener) {
        std::unique_lock lock(mutex_);
        std::erase(listeners_, listener);
        changed_.wait(lock, [&] {
            return std::ranges::none_of(calls_, [&](const Call& call) {
                return call.first == listener && call.second != std::this_thread::get_id();
            });
        });
    }

    // In order of registration, with no lock held.
    template <class Visit>
    void each(Visit&& visit) {
        std::unique_lock lock(mutex_);
        const std::vector<IQXSoundEventListener*> listeners = listeners_;
        for (IQXSoundEventListener* const listener : listeners) {
            if (std::ranges::find(listeners_, listener) == listeners_.end()) continue;
            const Call call{listener, std::this_thread::get_id()};
            calls_.push_back(call);
            lock.unlock();
            visit(listener);
            lock.lock();
            calls_.erase(std::ranges::find(calls_, call));
            changed_.notify_all();
        }
    }

private:
    using Call = std::pair<IQXSoundEventListener*, std::thread::id>;

    std::mutex mutex_;  // guards all
    std::condition_variable changed_;
    std::vector<IQXSoundEventListener*> listeners_;
    std::vector<Call> calls_;  // under way
};

}  // namespace tamselApp::sound
