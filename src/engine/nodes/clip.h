// A window in the picture: shows its children only inside its own size. One within another replaces it.
#pragma once

#include "engine/draw/view.h"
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
        View::shared().enableScissor(getNodeToWorldTransform().apply(Rect({}, getContentSize())));
        Node::visit();
        View::shared().disableScissor();
    }
};

}  // namespace engine
