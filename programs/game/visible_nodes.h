// Functions that find and describe the visible nodes: texts, pictures and their positions. Use them only on
// the GL thread.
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
    engine::Rect box;     // the visible part of the node
    engine::Point place;  // the centre of `box`

    std::string text() const;  // empty if the node has no text
};

// Returns all visible nodes from back to front, including those that are covered by others.
std::vector<VisibleNode> visibleNodes();
// Returns the nodes that match the target, the frontmost one first.
std::vector<VisibleNode> findNodes(const Target& target);

// Returns the class name of the running scene's first child, because most scenes are only a container for it.
// Returns the scene's own class name if it has no children.
std::string sceneName();
// True if the running scene or one of its children is of this class. The namespace may be omitted.
bool isScene(const std::string& name);
std::string nameOf(const std::type_info& type);

// Lists texts, pictures and tagged nodes from back to front, then what the phone shows on top of them.
std::string describe(const phone::device::Screen& screen);
std::string describe(engine::Point place);

}  // namespace game
