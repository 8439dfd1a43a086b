// Plain values that travel as counted objects (callback data, user objects of nodes), growing arrays of them,
// and the values of property lists.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/object.h"

namespace engine {

template <class T>
class Boxed : public Object {
public:
    explicit Boxed(T initial = T()) : value(std::move(initial)) {}
    static Boxed* create(T initial) {
        auto* box = new Boxed(std::move(initial));
        box->releaseLater();
        return box;
    }
    Object* copy() const override { return create(value); }
    T value;
};
using IntegerObject = Boxed<int>;
using StringObject = Boxed<std::string>;

// A growing list that keeps its entries. Null is never stored.
class Array : public Object {
public:
    static Array* create();
    void addObject(Object* object) {
        if (object) items_.emplace_back(object);
    }
    Object* objectAtIndex(std::size_t index) const {
        return index < items_.size() ? items_[index].get() : nullptr;
    }
    template <class T>
    T* at(std::size_t index) const {
        return dynamic_cast<T*>(objectAtIndex(index));
    }
    std::size_t count() const { return items_.size(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

private:
    std::vector<Ref<Object>> items_;
};

// Entries by text or by number; what is not there reads as null.
class Dictionary : public Object {
public:
    static Dictionary* create();
    void setObject(Object* object, const std::string& key);
    void setObject(Object* object, int key) { setObject(object, std::to_string(key)); }
    Object* objectForKey(const std::string& key) const;
    Object* objectForKey(int key) const { return objectForKey(std::to_string(key)); }
    void removeObjectForKey(const std::string& key) { items_.erase(key); }
    void removeObjectForKey(int key) { removeObjectForKey(std::to_string(key)); }
    std::size_t count() const { return items_.size(); }
    // Property-list values read as text or number whatever they were written as; a missing key is "" or 0.
    std::string stringForKey(const std::string& key) const;
    double numberForKey(const std::string& key) const;

private:
    std::map<std::string, Ref<Object>, std::less<>> items_;
};

// A property list (XML form) becomes dictionaries, arrays and string objects; null when it can't be read.
// Safe on any thread: the result counts 1 and belongs to the caller.
Ref<Dictionary> readPropertyList(std::string_view text);

}  // namespace engine
