// What shows on the screen, as a person would tell it: texts, pictures, and where they are. GL thread.
#pragma once

#include <string>
#include <typeinfo>
#include <vector>

#include "engine/scene/node.h"
#include "game/target.h"
#include "phone/device/screen.h"

namespace game {

struct VisibleNode {
    engine::Ref<engine::Node> node;
    engine::Rect box;     // of the part on the screen
    engine::Point place;  // its middle

    std::string text() const;  // empty for what is no label
};

// From back to front; also what lies behind something else.
std::vector<VisibleNode> visibleNodes();
// The one in front first.
std::vector<VisibleNode> findNodes(const Target& target);

// The class of the running scene, or of its first child where the scene is only a plain holder.
std::string sceneName();
// Whether the running scene or one of its children is of this class; the namespace may be left out.
bool isScene(const std::string& name);
std::string nameOf(const std::type_info& type);

// Texts, pictures and tagged nodes from back to front, then what the phone shows over them.
std::string describe(const phone::device::Screen& screen);
std::string describe(engine::Point place);

}  // namespace game
