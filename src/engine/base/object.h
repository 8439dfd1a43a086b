// The counted object under everything that the engine and the game share, and the owning pointer for it.
//
// A new object counts 1. Whoever keeps one says so with a Ref<T>; a plain pointer never owns. What a static
// `create` returns belongs to the frame: the release pool gives that count back after the frame's draw, so it
// needs a parent or a Ref<T> before the frame ends. All counting happens on the GL thread.
#pragma once

#include <atomic>
#include <cstddef>
#include <utility>
#include <vector>

namespace engine {

class Object {
public:
    Object() { s_live.fetch_add(1, std::memory_order_relaxed); }
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void retain() { ++count_; }
    void release() {
        if (--count_ == 0) destroy();
    }
    // Gives one count back when the frame has been drawn.
    void releaseLater();
    unsigned getRetainCount() const { return count_; }
    // Its destructors run: no Ref can keep it any more.
    bool isDying() const { return count_ >= kBeingDestroyed; }

    // Called once a frame while the object is registered with the scheduler.
    virtual void update(float seconds) {}
    // A new object with the same content, owned by the frame; null where a class does not support it.
    virtual Object* copy() const { return nullptr; }

    // How many objects live now; tests compare it before and after.
    static std::size_t liveCount();

private:
    // High enough that what a destructor hands `this` to may retain and release it without destroying it
    // again.
    static constexpr unsigned kBeingDestroyed = 1u << 30;
    void destroy();

    unsigned count_ = 1;
    static std::atomic<std::size_t> s_live;  // plain values are also read on other threads
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (object_) object_->retain();
    }
    Ref(const Ref& other) : Ref(other.object_) {}
    template <class U>
    Ref(const Ref<U>& other) : Ref(other.get()) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    ~Ref() {
        if (object_) object_->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    // Takes over the count that `new` gave.
    static Ref adopt(T* fresh) {
        Ref ref;
        ref.object_ = fresh;
        return ref;
    }

    T* get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }
    void reset() { *this = Ref(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.object_ == b.object_; }
    friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }

private:
    T* object_ = nullptr;
};

// What `releaseLater` fills. The main loop drains it once a frame, after the draw.
class ReleasePool {
public:
    static ReleasePool& shared();
    void add(Object* object) { waiting_.push_back(object); }
    void drain();

private:
    std::vector<Object*> waiting_;
};

// Leaves a fresh object to the frame: without a parent or a Ref it dies after the draw.
template <class T>
T* autorelease(const Ref<T>& fresh) {
    fresh->retain();
    fresh->releaseLater();
    return fresh.get();
}

// The body of every static `create`: construct, initialise, leave to the frame; null when `initialise` says
// no.
//     return createWith<Sprite>([&](Sprite& sprite) { return sprite.initWithFile(name); });
template <class T, class Initialise>
T* createWith(Initialise&& initialise) {
    const auto fresh = Ref<T>::adopt(new T);
    return initialise(*fresh) ? autorelease(fresh) : nullptr;
}

}  // namespace engine
