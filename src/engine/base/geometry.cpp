#include "engine/base/geometry.h"

#include <cmath>

namespace engine {

float distance(Point a, Point b) {
    return std::hypot(b.x - a.x, b.y - a.y);
}

bool Rect::containsPoint(Point p) const {
    return p.x >= getMinX() && p.x <= getMaxX() && p.y >= getMinY() && p.y <= getMaxY();
}

bool Rect::intersectsRect(const Rect& other) const {
    return getMinX() <= other.getMaxX() && other.getMinX() <= getMaxX() && getMinY() <= other.getMaxY() &&
           other.getMinY() <= getMaxY();
}

Rect Rect::unionWith(const Rect& other) const {
    const float left = std::min(getMinX(), other.getMinX()), bottom = std::min(getMinY(), other.getMinY());
    const float right = std::max(getMaxX(), other.getMaxX()), top = std::max(getMaxY(), other.getMaxY());
    return {left, bottom, right - left, top - bottom};
}

bool circleContainsPoint(Point centre, float radius, Point p) {
    return distance(centre, p) < radius;
}

Rect Affine::apply(const Rect& rect) const {
    if (b == 0 && c == 0 && a == 1 && d == 1) return {rect.origin + Point{tx, ty}, rect.size};
    const Point corners[] = {apply(rect.origin), apply({rect.getMaxX(), rect.getMinY()}),
                             apply({rect.getMinX(), rect.getMaxY()}),
                             apply({rect.getMaxX(), rect.getMaxY()})};
    Point low = corners[0], high = corners[0];
    for (const Point corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low, {high.x - low.x, high.y - low.y}};
}

Affine Affine::inverted() const {
    const float determinant = a * d - b * c;
    if (determinant == 0 || !std::isfinite(determinant)) {
        // The transform isn't invertible, for example because the scale is 0. A node with such a transform
        // covers no area, so map every point to one far outside the node.
        constexpr float kNowhere = -1e9f;
        return {0, 0, 0, 0, kNowhere, kNowhere};
    }
    const float f = 1 / determinant;
    return {d * f, -b * f, -c * f, a * f, (c * ty - d * tx) * f, (b * tx - a * ty) * f};
}

Affine Affine::translated(float x, float y) const {
    return {a, b, c, d, tx + a * x + c * y, ty + b * x + d * y};
}

Affine Affine::rotated(float radians) const {
    const float sine = std::sin(radians), cosine = std::cos(radians);
    return {
        a * cosine + c * sine, b * cosine + d * sine, c * cosine - a * sine, d * cosine - b * sine, tx, ty};
}

Affine Affine::scaled(float x, float y) const {
    return {a * x, b * x, c * y, d * y, tx, ty};
}

}  // namespace engine
