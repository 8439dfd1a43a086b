// Shows only what lies in a rectangle for as long as it lives. One within another shows what lies in both,
// and at its end the outer one goes on.
#pragma once

#include <algorithm>
#include <optional>

#include "engine/draw/view.h"

namespace engine {

// Replaces what is in force; none shows everything.
inline void setScissor(std::optional<Rect> points) {
    if (points)
        View::shared().enableScissor(*points);
    else
        View::shared().disableScissor();
}

class ClipGuard {
public:
    // In design points.
    explicit ClipGuard(const Rect& window) { setScissor(outer_ ? overlap(*outer_, window) : window); }
    ~ClipGuard() { setScissor(outer_); }
    ClipGuard(const ClipGuard&) = delete;
    ClipGuard& operator=(const ClipGuard&) = delete;

private:
    static Rect overlap(const Rect& a, const Rect& b) {
        const float left = std::max(a.getMinX(), b.getMinX()), right = std::min(a.getMaxX(), b.getMaxX());
        const float bottom = std::max(a.getMinY(), b.getMinY()), top = std::min(a.getMaxY(), b.getMaxY());
        return {left, bottom, std::max(right - left, 0.0f), std::max(top - bottom, 0.0f)};
    }
    const std::optional<Rect> outer_ = View::shared().getScissor();
};

}  // namespace engine
