// A node that clips its children to its content size.
#pragma once

#include "engine/draw/clip_guard.h"
#include "engine/scene/node.h"

namespace engine {

class Clip : public Node {
public:
    static Clip* create(const Size& size) {
        return createWith<Clip>([&](Clip& clip) {
            clip.setContentSize(size);
            return clip.init();
        });
    }
    void visit() override {
        const ClipGuard clip(getNodeToWorldTransform().apply(Rect({}, getContentSize())));
        Node::visit();
    }
};

}  // namespace engine
