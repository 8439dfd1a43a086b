// One convex polygon in one colour, with a blend function of its own: the holes and frames of spotlights.
#pragma once

#include <vector>

#include "engine/scene/blended.h"
#include "engine/scene/node.h"

class SingleDrawNode : public engine::Node, public engine::Blended {
public:
    // White, filled, and without corners yet.
    static SingleDrawNode* create();

    // In the node's own space.
    void setVertices(std::vector<engine::Point> points) { vertices_ = std::move(points); }
    void setVertices(std::vector<engine::Point> points, const engine::ColorF& color);
    void setCircle(const engine::Point& centre, float radius, int segments, float scaleX, float scaleY);
    const std::vector<engine::Point>& getVertices() const { return vertices_; }
    void setColor(const engine::ColorF& color) { color_ = color; }
    // Off: only the outline, closed or open.
    void setDrawFill(bool fill) { fills_ = fill; }
    void setClosePolygon(bool close) { closed_ = close; }

    engine::BlendFunction getBlendFunction() override { return blend_; }
    void setBlendFunction(engine::BlendFunction blend) override { blend_ = blend; }
    void draw() override;

private:
    std::vector<engine::Point> vertices_;
    engine::ColorF color_;
    engine::BlendFunction blend_;
    bool fills_ = true, closed_ = true;
};
