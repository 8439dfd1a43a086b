// A line of text that comes in from the right, rests, leaves to the left, and comes again. It is drawn as a
// row of short labels, so that no length is too much for a texture.
#pragma once

#include <string>

#include "engine/scene/node.h"

class SplitMarquee : public engine::Node {
public:
    static constexpr int kContainerTag = 0;
    static constexpr float kFontSize = 12;
    static constexpr engine::Color kColor{242, 174, 55};

    // Its position is the lower left corner of the strip in which it runs. Null when the text can't be
    // measured.
    static SplitMarquee* create(const std::string& text, float width, bool clip);

    void visit() override;

private:
    bool setup(const std::string& text);
    void startScroll(float width);
    void updateView();

    engine::Node* container_ = nullptr;  // its child
    float width_ = 0;
    bool clips_ = false;
};
