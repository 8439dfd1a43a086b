// One page of the stage. To add one, put one file into pages/:
//
//     class CloudsPage : public Page {
//         void build() override { add(text("Clouds", 20), 148, 300); }
//     };
//     const PageEntry entry{55, {"Clouds", "เมฆ"}, makePage<CloudsPage>};
//
// The stage puts the title above it, turns the pages and looks after the back key.
#pragma once

#include <vector>

#include "engine/scene/layer.h"
#include "play/stage/style.h"

namespace stage {

class Page : public engine::Layer {
public:
    // The sheet that a page fills, in points from its lower left corner.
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
    // At the left edge, beside what it names.
    void caption(const Words& words, float y);
};

struct PageEntry {
    // Pages stand in the order of these numbers.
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
