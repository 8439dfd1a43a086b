// Flat shapes in the space of the node that is being drawn.
#pragma once

#include <span>

#include "engine/base/geometry.h"
#include "engine/draw/gl_state.h"

namespace engine {

// Colour of the outlines that follow.
void setDrawColor(ColorA color);
void drawPolygon(std::span<const Point> corners, bool closed, BlendFunction blend = {});
void drawLine(Point from, Point to);
// The corners have to form a convex shape.
void drawSolidPolygon(std::span<const Point> corners, ColorF color, BlendFunction blend = {});

}  // namespace engine
