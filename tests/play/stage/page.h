// The base class for the pages of the stage. To add a page, add a file to pages/:
//
//     class CloudsPage : public Page {
//         void build() override { add(text("Clouds", 20), 148, 300); }
//     };
//     const PageEntry entry{55, {"Clouds", "เมฆ"}, makePage<CloudsPage>};
//
// The stage itself shows the title, switches between pages and handles the back key.
#pragma once

#include <vector>

#include "engine/scene/layer.h"
#include "play/stage/style.h"

namespace stage {

class Page : public engine::Layer {
public:
    // Size of the page in points. Positions on the page are relative to its lower-left corner.
    static constexpr float kWidth = 296, kHeight = 424, kMiddle = kWidth / 2;

    bool init() final;

protected:
    virtual void build() = 0;

    template <class T>
    T* add(T* node, float x, float y) {
        node->setPosition(x, y);
        addChild(node);
        return node;
    }
    // Adds a caption at the left edge, next to the control that it describes.
    void caption(const Words& words, float y);
};

struct PageEntry {
    // Pages are sorted by `place`.
    PageEntry(int place, Words title, Page* (*make)());
    int place;
    Words title;
    Page* (*make)();
};
std::vector<const PageEntry*>& pages();

template <class T>
Page* makePage() {
    return engine::createWith<T>([](T& page) { return page.init(); });
}

}  // namespace stage
