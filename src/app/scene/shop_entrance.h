// What a scene tells the shop before it pushes it through its door. The shop derives from this, and clears
// both when it is left.
#pragma once

namespace engine {
class Layer;
}

struct ShopEntrance {
    // It opens on the premium currency's goods, and pops itself when they are closed.
    static inline bool sbDirectly = false;
    // A still picture of this layer, which lies below on the stack, is its background.
    static inline engine::Layer* sBGCopyLayer = nullptr;
};

// The other way: what the shop tells the scene that it uncovers.
struct ZQShopBridge {
    static ZQShopBridge* getInstance() {
        static ZQShopBridge bridge;
        return &bridge;
    }

    bool returned = false;  // set by the shop before it pops itself; cleared by who reads it
};
