// The way from one round's floor to the next, in two halves: the old scene plays the first, the new one the
// second. The party flies as copies on the scene, while its own nodes are hidden.
#pragma once

class BattleMainLayer;
namespace engine {
class Node;
}

namespace floorSwitch {

inline constexpr float kArrivalTime = 2;  // seconds

// The floor sinks away, and the party leaps out to both sides.
void leave(engine::Node* scene, BattleMainLayer* field);
// The floor drops into its place, and the party lands on it.
void arrive(engine::Node* scene, BattleMainLayer* field);

}  // namespace floorSwitch
