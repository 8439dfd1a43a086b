// Pulls, distances, directions and drawing orders on the board. What needs the physics world is in bodies.h.
#pragma once

#include "battle/rules/battle_types.h"

namespace Battle {

inline constexpr float kDegreesPerRadian = 57.29578f, kRadiansPerDegree = 0.017453292f;

// From this many pixels on a touch counts as a pull.
constexpr float gGetPullStartMoveDistance() {
    return 40;
}
double lengthOf(engine::Point vector);
float gGetSimpleDistance(engine::Point a, engine::Point b);
// A flick's velocity from `from` towards `to`, in steps of two degrees. Zero, and no angle, for equal points.
engine::Point gGetSimpleVelocity(engine::Point from, engine::Point to, int* angle);
engine::Point gGetSimpleVelocity(int angle);
// The rotation of a picture that points along the vector.
float headingAngle(engine::Point vector);
// The direction angle, 0 to 359, of a piece that looks along the vector. It points out of the piece's back.
int facingAngle(engine::Point vector);

constexpr bool isOffBoard(engine::Point at) {
    return at.x < 0 || at.x > kBoardWidth || at.y < 0 || at.y > kBoardHeight;
}
// Lower pieces are drawn before higher ones, and popups before all pieces.
constexpr int gGetPieceZ(float y) {
    return static_cast<int>(-2000 - y);
}
constexpr int gGetPopupZ(float y) {
    return static_cast<int>(-1000 - y);
}

}  // namespace Battle
