// The root node of a screen. It fills the window and is positioned by its lower-left corner.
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
    bool wasOnStage_ = false;  // true if the scene has been on stage since its last clean-up
};

}  // namespace engine
