// Stands in the place of a scene that is still to be built, and is reached by the same road: it shows the
// name of what comes, between header and footer. Each room lists its own in plain_scenes.cpp; who builds one
// deletes its line.
#pragma once

#include "app/scene/zq_base_scene.h"
#include "framework/core/platform/not_built_yet.h"

void showPlainScene(tamselBase::QVSceneBaseLayer* scene, const char* name);

#define PLAIN_SCENE(Scene)                    \
    class Scene : public ZQBaseScene<Scene> { \
        void initScene() override {           \
            NOT_BUILT_YET(#Scene);            \
            showPlainScene(this, #Scene);     \
        }                                     \
    };                                        \
    SCENE_DOOR(Scene)
