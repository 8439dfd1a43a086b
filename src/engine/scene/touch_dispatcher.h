// Who gets a touch, in which order.
//
// Single-touch receivers are asked before touch-set ones; a lower priority is asked first, of equals the one that
// registered last. A claimed touch goes on only to its claimer. When the claimer swallows, nobody after it sees the
// touch, touch-set receivers included; who never claims lets it pass.
//
// A registration belongs to its layer: it sleeps while the layer is off stage or has its touch flag off, and ends with
// the layer's removal or clean-up, also when it was made by hand. A layer that wakes up during a gesture gets none of it;
// one switched off gets no more of it.
#pragma once

#include <vector>

#include "engine/scene/touch.h"

namespace engine {

class Layer;

class TouchDispatcher {
public:
    static TouchDispatcher& shared();

    // A second registration of the same kind replaces the first; both kinds may stand side by side.
    void addTargeted(Layer* layer, int priority, bool swallows);
    void addTouchSet(Layer* layer, int priority);
    void remove(Layer* layer);
    void setPriority(Layer* layer, int priority);

    // From the phone, before the frame's updates. Locations in design points.
    struct Finger {
        int id;
        Point location;
    };
    void touchesBegan(const std::vector<Finger>& fingers);
    void touchesMoved(const std::vector<Finger>& fingers);
    void touchesEnded(const std::vector<Finger>& fingers);
    void touchesCancelled(const std::vector<Finger>& fingers);
    // Touches of the running scene end with it.
    void forgetTouches();

private:
    enum class Phase { Began, Moved, Ended, Cancelled };
    struct Entry {
        Layer* layer;  // null: removed during a dispatch
        int priority;
        bool targeted, swallows;
        unsigned order;
        std::vector<int> claimed;  // finger ids
    };
    void dispatch(Phase phase, const std::vector<Finger>& fingers);
    void insert(Entry entry);

    std::vector<Entry> entries_;
    std::vector<Ref<Touch>> fingers_;
    unsigned nextOrder_ = 0;
    int depth_ = 0;
};

}  // namespace engine
