// The surface of the phone and how the 320 x 568 design lies in it: shown whole, centred, with bands left
// free at two sides. Touches come in here, scissor rectangles go out.
#pragma once

#include <optional>

#include "engine/base/geometry.h"

namespace engine {

class View {
public:
    static View& shared();

    // Pixels of the surface.
    void setFrameSize(float width, float height);
    Size getFrameSize() const { return frame_; }
    void setDesignResolution(float width, float height);
    // The window of the game in points, always the very same floats.
    Size getDesignSize() const { return design_; }

    // Pixels for each point, the same in both directions.
    float getScale() const { return scale_; }
    // The part of the surface that shows the game, in pixels from the lower left.
    Rect getViewPort() const { return viewPort_; }
    void applyViewPort() const;
    // For frames that nobody sees: all of their drawing runs and is counted, but only textures are filled.
    // What draws in raw GL gets one pixel of the surface.
    void setHidden(bool hidden) { hidden_ = hidden; }
    bool isHidden() const { return hidden_; }

    // Surface pixels (origin top left, y down) to design points and back; also outside the game's part.
    Point pixelsToPoints(Point pixels) const;
    Point pointsToPixels(Point points) const;
    // Points with y down to points with y up, and back.
    Point flipY(Point point) const { return {point.x, design_.height - point.y}; }

    // A rectangle in design points outside which nothing is drawn, in place of the one before. Whoever clips
    // takes a `ClipGuard`: those nest.
    void enableScissor(const Rect& points);
    void disableScissor();
    bool isScissorEnabled() const { return scissor_.has_value(); }
    const std::optional<Rect>& getScissor() const { return scissor_; }

private:
    void layOut();
    Size frame_{640, 1136}, design_{320, 568};
    float scale_ = 2;
    Rect viewPort_{0, 0, 640, 1136};
    std::optional<Rect> scissor_;
    bool hidden_ = false;
};

}  // namespace engine
