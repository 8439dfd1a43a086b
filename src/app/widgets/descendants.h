// Finds all descendants of a node that have a given class, for example to fade or lock a whole subtree.
#pragma once

#include <vector>

#include "engine/scene/node.h"

template <class T>
void appendDescendants(const engine::Node* node, std::vector<T*>& found) {
    for (std::size_t index = 0; index < node->getChildrenCount(); ++index) {
        engine::Node* const child = node->getChildAt(index);
        if (T* const wanted = dynamic_cast<T*>(child)) found.push_back(wanted);
        appendDescendants(child, found);
    }
}

// Returns all descendants of class T in drawing order, parents first. The node itself isn't included.
template <class T = engine::Node>
std::vector<T*> descendantsOf(const engine::Node* node) {
    std::vector<T*> found;
    appendDescendants(node, found);
    return found;
}
