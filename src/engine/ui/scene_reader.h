// Builds a tree of nodes from a scene-builder file. Class names are looked up in a shared library of loaders;
// a game class takes part by a loader that makes its own node and leaves the rest to the engine's loader for
// that kind.
//
// File form (".sbi"): a JSON text, each node an object
//     {"class": "Layer", "member": "CodeObject", "properties": {"tag": 11, "position": [160, 284]},
//     "children": [...]}
// "member" names the variable of the root that gets the node. Properties, each optional:
//     all          tag, z, position [x, y], size [w, h], anchor [x, y], scale (or [x, y]), rotation, visible,
//                  color [r, g, b], opacity
//     Sprite       picture
//     TextLabel    text, font, fontSize, dimensions [w, h], alignment (left, center, right),
//                  verticalAlignment (top, center, bottom)
//     BitmapLabel  text, fontFile
//     Menu         stands in the lower left corner of its parent unless placed
//     MenuItemImage  normal, selected, disabled (pictures), enabled, handler (name of a function of the root)
#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/scene/node.h"
#include "engine/ui/menu_items.h"

namespace engine {

// A root that wants to be told of the nodes that the file names.
class MemberAssigner {
public:
    virtual ~MemberAssigner() = default;
    // False: not handled, which the reader takes quietly.
    virtual bool onAssignMember(Object* target, const char* name, Node* node) = 0;
};

// A root that answers which function a menu item calls.
class HandlerResolver {
public:
    virtual ~HandlerResolver() = default;
    // An empty handler: not answered.
    virtual MenuItem::Handler onResolveMenuItem(Object* target, const char* name) = 0;
};

class NodeLoader {
public:
    virtual ~NodeLoader() = default;
    virtual Node* createNode() { return Node::create(); }
    // One property of the file; unknown ones are left to the base, which ignores what it doesn't know.
    // Numbers come as text, several with commas between them.
    virtual void setProperty(Node* node, const std::string& name, const std::string& value,
                             HandlerResolver* resolver);
};
class LayerLoader : public NodeLoader {
public:
    Node* createNode() override;
};
class SpriteLoader : public NodeLoader {
public:
    Node* createNode() override;
    void setProperty(Node* node, const std::string& name, const std::string& value,
                     HandlerResolver* resolver) override;
};
class TextLabelLoader : public NodeLoader {
public:
    Node* createNode() override;
    void setProperty(Node* node, const std::string& name, const std::string& value,
                     HandlerResolver* resolver) override;
};
class BitmapLabelLoader : public NodeLoader {
public:
    Node* createNode() override;
    void setProperty(Node* node, const std::string& name, const std::string& value,
                     HandlerResolver* resolver) override;
};
class MenuLoader : public NodeLoader {
public:
    Node* createNode() override;
};
class MenuItemImageLoader : public NodeLoader {
public:
    Node* createNode() override;
    void setProperty(Node* node, const std::string& name, const std::string& value,
                     HandlerResolver* resolver) override;
};

class NodeLoaderLibrary {
public:
    // With the engine's own classes "Node", "Layer", "Sprite", "TextLabel", "BitmapLabel", "Menu",
    // "MenuItemImage".
    static NodeLoaderLibrary& shared();
    void registerLoader(const std::string& className, std::unique_ptr<NodeLoader> loader);
    NodeLoader* getLoader(const std::string& className) const;

private:
    NodeLoaderLibrary();
    std::map<std::string, std::unique_ptr<NodeLoader>> loaders_;
};

// The root of the file, owned by the frame; null when it is missing or unreadable.
Node* readSceneFile(const std::string& name);

}  // namespace engine
