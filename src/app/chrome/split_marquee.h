// A marquee: a line of text that scrolls in from the right, pauses, scrolls out to the left and repeats. It
// is drawn as a row of short labels, because a single long label could exceed the maximum texture size.
#pragma once

#include <string>

#include "engine/scene/node.h"

class SplitMarquee : public engine::Node {
public:
    static constexpr int kContainerTag = 0;
    static constexpr float kFontSize = 12;
    static constexpr engine::Color kColor{242, 174, 55};

    // Creates a marquee that is positioned by its lower-left corner. Returns null if the text can't be
    // measured.
    static SplitMarquee* create(const std::string& text, float width, bool clip);

    void visit() override;

private:
    bool setup(const std::string& text);
    void startScroll(float width);
    void updateView();

    engine::Node* container_ = nullptr;  // contains the labels; owned by this node
    float width_ = 0;
    bool clips_ = false;
};
