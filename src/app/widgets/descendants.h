// Everything of one kind below a node, for whoever fades, greys or locks a whole tree.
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

// In drawing order, each before its own children; the node itself is not among them.
template <class T = engine::Node>
std::vector<T*> descendantsOf(const engine::Node* node) {
    std::vector<T*> found;
    appendDescendants(node, found);
    return found;
}
