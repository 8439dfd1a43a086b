// The back key goes to every layer on stage that has it switched on, the one registered first before the
// later ones, in a list fixed when the key is pressed: switched on meanwhile is not called, switched off or
// removed is no longer.
#pragma once

#include <vector>

namespace engine {

class Layer;

class KeyDispatcher {
public:
    static KeyDispatcher& shared();
    void add(Layer* layer);
    void remove(Layer* layer);
    void backClicked();

private:
    struct Entry {
        Layer* layer;
        unsigned number;  // of its registration
        friend bool operator==(const Entry&, const Entry&) = default;
    };
    std::vector<Entry> entries_;
    unsigned nextNumber_ = 0;
};

}  // namespace engine
