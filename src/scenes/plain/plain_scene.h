// Stands in the place of a scene that is still to be built, and is reached by the same road: it shows the
// name of what comes. Each room lists its own in plain_scenes.cpp; who builds one deletes its line.
#pragma once

#include "app/scene/zq_base_scene.h"
#include "framework/core/platform/not_built_yet.h"

class PlainScene : public ZQBaseScene<PlainScene> {
protected:
    void show(const char* name);
};

#define PLAIN_SCENE(Scene)            \
    class Scene : public PlainScene { \
        void initScene() override {   \
            NOT_BUILT_YET(#Scene);    \
            show(#Scene);             \
        }                             \
    };                                \
    SCENE_DOOR(Scene)
