// A dispatcher for named notifications. `post` calls the observers synchronously, on the caller's thread,
// even if their scene is covered by another one. Observers may be added and removed during a `post`; new ones
// receive only later notifications.
#pragma once

#include <string>
#include <vector>

#include "engine/base/callback.h"

namespace engine {

class NotificationCenter {
public:
    using Observer = Callback<void(Object*)>;
    static NotificationCenter& shared();

    // Does nothing if the same observer is already registered for this name.
    void addObserver(Object* target, Observer observer, const std::string& name);
    void removeAllObservers(Object* target);
    void post(const std::string& name, Object* object = nullptr);

private:
    struct Entry {
        Object* target;
        Observer observer;
        std::string name;
        bool removed;
    };
    void closeGaps();

    std::vector<Entry> entries_;
    int depth_ = 0;  // nesting depth of the `post` calls in progress
};

inline constexpr const char* kEventComeToBackground = "event_come_to_background";
// Despite its name, this notification is posted only after a lost GL context has been recreated, usually on
// return to the foreground.
inline constexpr const char* kEventComeToForeground = "event_come_to_foreground";

}  // namespace engine
