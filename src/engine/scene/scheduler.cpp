#include "engine/scene/scheduler.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "engine/base/services.h"
#include "engine/scene/director.h"

namespace engine {
namespace {

// Sums of frame times miss a round interval by less than this.
constexpr double kTolerance = 1e-6;

struct Entry {
    Object* target;  // null: removed
    Node* node;      // the target, when it is one
    Ref<Object> retained;
    bool paused = false;
    int priority = 0;

    // Timers only; seconds.
    Callback<void(float)> timer;
    double interval = 0, untilCall = 0, sinceCall = 0;
    unsigned left = 0;  // calls after the next one
    bool fresh = true;  // asked for in the present frame

    bool takesPart(const Director& director, std::uint64_t begin) const {
        return target && !paused && (!node || (!node->isPaused() && director.isOnStageSince(node, begin)));
    }
};
using Entries = std::vector<std::unique_ptr<Entry>>;

void removeGaps(Entries& entries) {
    std::erase_if(entries, [](const auto& entry) { return !entry->target; });
}

}  // namespace

struct Scheduler::Lists {
    struct Calls {
        Entry* update = nullptr;
        std::vector<Entry*> timers;
    };
    std::unordered_map<const Object*, Calls> targets;
    Entries updates;   // by priority, then in order of registration
    Entries incoming;  // updates asked for during a pass
    Entries timers;
    bool inPass = false, gaps = false;

    std::unique_ptr<Entry> makeEntry(Object* target, bool paused) {
        auto entry = std::make_unique<Entry>();
        entry->target = target;
        entry->node = dynamic_cast<Node*>(target);
        if (!entry->node) entry->retained = target;
        entry->paused = paused;
        return entry;
    }

    void insertUpdate(std::unique_ptr<Entry> entry) {
        const auto place =
            std::upper_bound(updates.begin(), updates.end(), entry->priority,
                             [](int priority, const auto& other) { return priority < other->priority; });
        updates.insert(place, std::move(entry));
    }

    // The caller takes it out of `targets`.
    void end(Entry* entry) {
        entry->target = nullptr;
        gaps = true;
        // The caller may go on with an object that only its registration has kept.
        const Ref<Object> last = std::exchange(entry->retained, nullptr);
        if (last && last->getRetainCount() == 1) autorelease(last);
    }

    void eraseIfIdle(const Object* target) {
        const auto found = targets.find(target);
        if (found != targets.end() && !found->second.update && found->second.timers.empty())
            targets.erase(found);
    }

    Entry* findTimer(const Timer& timer) {
        const auto found = targets.find(timer.getTarget());
        if (found == targets.end()) return nullptr;
        for (Entry* entry : found->second.timers) {
            if (entry->timer == timer) return entry;
        }
        return nullptr;
    }

    void endTimer(Entry* entry) {
        const Object* target = entry->target;
        std::erase(targets[target].timers, entry);
        eraseIfIdle(target);
        end(entry);
    }

    void closeGaps() {
        if (gaps) {
            removeGaps(updates);
            removeGaps(incoming);
            removeGaps(timers);
            gaps = false;
        }
        for (auto& entry : incoming) insertUpdate(std::move(entry));
        incoming.clear();
    }

    void step(Entry& entry, float seconds);
};

Scheduler::Scheduler() : lists_(std::make_unique<Lists>()) {}
Scheduler::~Scheduler() = default;

Scheduler& Scheduler::shared() {
    static auto* scheduler = new Scheduler;  // nodes still sign off at exit
    return *scheduler;
}

void Scheduler::scheduleUpdate(Object* target, int priority, bool paused) {
    if (!target) return;
    if (const auto found = lists_->targets.find(target);
        found != lists_->targets.end() && found->second.update) {
        Entry& entry = *found->second.update;
        entry.paused = paused;
        if (entry.priority == priority) return;
        const Ref<Object> alive(target);
        unscheduleUpdate(target);
        return scheduleUpdate(target, priority, paused);
    }
    auto entry = lists_->makeEntry(target, paused);
    entry->priority = priority;
    lists_->targets[target].update = entry.get();
    if (lists_->inPass)
        lists_->incoming.push_back(std::move(entry));
    else
        lists_->insertUpdate(std::move(entry));
}

void Scheduler::unscheduleUpdate(Object* target) {
    const auto found = lists_->targets.find(target);
    if (found == lists_->targets.end() || !found->second.update) return;
    Entry* entry = std::exchange(found->second.update, nullptr);
    lists_->eraseIfIdle(target);
    lists_->end(entry);
}

void Scheduler::schedule(Timer timer, float interval, unsigned repeat, float delay, bool paused) {
    Object* target = timer.getTarget();
    if (!target) {
        if (timer) warn("A timer needs a counted object as its target; this one is left out");
        return;
    }
    const Ref<Object> alive(target);
    unschedule(timer);
    auto entry = lists_->makeEntry(target, paused);
    entry->timer = timer;
    entry->interval = interval;
    entry->untilCall = delay > 0 ? delay : interval;
    entry->left = repeat;
    lists_->targets[target].timers.push_back(entry.get());
    lists_->timers.push_back(std::move(entry));
}

void Scheduler::schedule(Timer timer, float interval, bool paused) {
    schedule(timer, interval, kForever, 0, paused);
}

void Scheduler::unschedule(Timer timer) {
    if (Entry* entry = lists_->findTimer(timer)) lists_->endTimer(entry);
}

void Scheduler::unscheduleAll(Object* target) {
    const auto found = lists_->targets.find(target);
    if (found == lists_->targets.end()) return;
    const Lists::Calls calls = std::move(found->second);
    lists_->targets.erase(found);
    if (calls.update) lists_->end(calls.update);
    for (Entry* entry : calls.timers) lists_->end(entry);
}

void Scheduler::pauseTarget(Object* target) {
    const auto found = lists_->targets.find(target);
    if (found == lists_->targets.end()) return;
    if (found->second.update) found->second.update->paused = true;
    for (Entry* entry : found->second.timers) entry->paused = true;
}

void Scheduler::resumeTarget(Object* target) {
    const auto found = lists_->targets.find(target);
    if (found == lists_->targets.end()) return;
    if (found->second.update) found->second.update->paused = false;
    for (Entry* entry : found->second.timers) entry->paused = false;
}

void Scheduler::Lists::step(Entry& entry, float seconds) {
    entry.sinceCall += seconds;
    entry.untilCall -= seconds;
    if (entry.untilCall > kTolerance) return;
    const Ref<Object> alive(entry.target);
    const Timer timer = entry.timer;
    const auto since = static_cast<float>(entry.sinceCall);
    if (entry.left == 0) {
        endTimer(&entry);  // before the call, which may ask for the same timer again
    } else {
        if (entry.left != kForever) --entry.left;
        entry.sinceCall = 0;
        // Keeps the pace over uneven frames, but makes up for no interval that was missed whole.
        entry.untilCall += entry.interval;
        if (entry.untilCall <= 0) entry.untilCall = entry.interval;
    }
    timer(since);
}

void Scheduler::pass(float seconds) {
    Lists& lists = *lists_;
    if (lists.inPass) return;
    const Director& director = Director::shared();
    lists.closeGaps();
    lists.inPass = true;
    const std::uint64_t begin = Node::countEntries();
    for (const auto& entry : lists.updates) {
        if (!entry->takesPart(director, begin)) continue;
        const Ref<Object> alive(entry->target);
        alive->update(seconds);
    }
    const std::size_t count = lists.timers.size();
    for (std::size_t i = 0; i < count; ++i) {
        Entry& entry = *lists.timers[i];
        if (entry.fresh || !entry.takesPart(director, begin)) continue;
        lists.step(entry, seconds);
    }
    lists.inPass = false;
    lists.closeGaps();
    endFrame();
}

void Scheduler::endFrame() {
    // Fresh ones stand at the end.
    for (auto entry = lists_->timers.rbegin(); entry != lists_->timers.rend() && (*entry)->fresh; ++entry) {
        (*entry)->fresh = false;
    }
}

}  // namespace engine
