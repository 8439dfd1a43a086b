// The coloured outline of the territories. Each quarter of a cell gets one of a few pieces, by who holds the
// cell and the three that touch its corner; all pieces are drawn once, into one texture.
#pragma once

#include <array>
#include <cstdint>

#include "engine/nodes/sprite.h"
#include "scenes/area/map/map_geometry.h"

class AreaSlime {
public:
    enum Quarter { kTopLeft, kTopRight, kBottomRight, kBottomLeft, kQuarters };
    // As they look in the top left quarter.
    enum SlimeType {
        kNothing,
        kInside,
        kLeftEdge,
        kTopEdge,
        kNeighboursCorner,  // rounds the inner corner of a territory that bends around this cell
        kTopEdgeToCorner,   // ends in such a corner
        kLeftEdgeToCorner,
        kBridge,  // to the diagonal cell
        kCorner,
        kBothCorners,  // the neighbours' and its own
        kTypes,
    };

    explicit AreaSlime(const AreaData& block);
    SlimeType typeOf(int cell, Quarter quarter) const { return cells_[cell].quarters[quarter]; }
    // A node of the window's size, in its place.
    engine::Node* setup() const;

private:
    using Holder = std::uint64_t;  // 0 is nobody
    using Pieces = std::array<engine::Sprite*, kTypes>;
    struct Cell {
        std::array<SlimeType, kQuarters> quarters{};
        int colorId = 0;
    };

    void checkAreaSlimeTypeMesh(const AreaData& block, int cell);
    static SlimeType checkAreaSlimeTypeMeshQuarter(Holder diagonal, Holder top, Holder left, Holder own);

    void drawQuarter(const Pieces& pieces, int cell, Quarter quarter) const;
    static float calcSlieRotation(SlimeType type);
    static engine::Point calcSlimePoint(int cell, Quarter quarter);
    static void visitAleaSlimeSplite(engine::Sprite* piece, int colorId, const engine::Point& point,
                                     float rotation);

    std::array<Cell, area_map::kCells> cells_;
};
