// The root of one screen. Window-sized; ignores its anchor for position like a layer.
#pragma once

#include "engine/scene/node.h"

namespace engine {

class Scene : public Node {
public:
    static Scene* create();
    Scene();
    bool init() override;

private:
    friend class Director;
    bool wasOnStage_ = false;  // since its last clean-up
};

}  // namespace engine
