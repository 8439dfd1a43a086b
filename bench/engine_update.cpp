// A benchmark for frames with 5,000 nodes, 2,000 of which are moving. The baseline does the same calculations
// in a plain loop over arrays: the progress of each motion, the new position, scale or angle, and the world
// transform of every node.
#include <cmath>
#include <numbers>

#include "compare.h"
#include "engine/base/services.h"
#include "engine/scene/director.h"
#include "engine/scene/interval_actions.h"

namespace {

using namespace engine;

// The nodes are in groups of kGroupSize. The first node of each group is the parent of the others.
constexpr std::size_t kGroupSize = 100, kNodes = 5000, kMoving = 2000;
constexpr float kEndlessSeconds = 1e6f;  // longer than the benchmark runs, so no motion ends
constexpr double kFrame = 1 / 60.0;

enum Kind { move, scale, rotate };
struct Motion {
    Kind kind;
    std::size_t node;
    Point from, to;
    float seconds = kEndlessSeconds;
    double elapsed = 0;
};

// Returns motions for nodes throughout the tree, including parents.
std::vector<Motion> motions() {
    std::vector<Motion> motions;
    for (std::size_t i = 0; i < kMoving; ++i) {
        const std::size_t node = i * (kNodes / kMoving);
        if (i % 4 < 2) motions.push_back({move, node, {0, 0}, {300, 500}});
        if (i % 4 == 2) motions.push_back({scale, node, {1, 1}, {3, 3}});
        if (i % 4 == 3) motions.push_back({rotate, node, {0, 0}, {360, 0}});
    }
    return motions;
}

class Tree {
public:
    Tree() {
        director_.purge();
        setClock(&clock_);
        Scene* scene = Scene::create();
        std::vector<Node*> nodes;
        for (std::size_t i = 0; i < kNodes; ++i) {
            nodes.push_back(Node::create());
            const std::size_t parent = i - i % kGroupSize;
            (i == parent ? scene : nodes[parent])->addChild(nodes[i]);
        }
        for (const Motion& motion : motions()) {
            Action* action =
                motion.kind == move    ? static_cast<Action*>(MoveTo::create(motion.seconds, motion.to))
                : motion.kind == scale ? static_cast<Action*>(ScaleTo::create(motion.seconds, motion.to.x))
                                       : RotateBy::create(motion.seconds, motion.to.x);
            nodes[motion.node]->runAction(action);
        }
        director_.pushScene(scene);
        director_.frame(false);
    }
    ~Tree() {
        director_.purge();
        setClock(nullptr);
    }
    void update() {
        clock_.now += kFrame;
        director_.frame(false);
    }
    // Visits all nodes to update their world transforms. They are plain nodes, so nothing is drawn.
    void updateTransforms() { director_.getRunningScene()->visit(); }

private:
    Director& director_ = Director::shared();
    ManualClock clock_;
};

class Arrays {
public:
    void update() {
        for (Motion& motion : motions_) {
            motion.elapsed += kFrame;
            const float t =
                motion.elapsed >= motion.seconds ? 1 : static_cast<float>(motion.elapsed / motion.seconds);
            NodeState& state = states_[motion.node];
            if (motion.kind == move)
                state.position = motion.from + (motion.to - motion.from) * t;
            else if (motion.kind == scale)
                state.scale = motion.from + (motion.to - motion.from) * t;
            else
                state.angle = motion.from.x + (motion.to.x - motion.from.x) * t;
        }
        benchmark::ClobberMemory();
    }
    void updateTransforms() {
        for (const Motion& motion : motions_) {
            const auto& [position, scale, angle] = states_[motion.node];
            Affine& local = local_[motion.node];
            local = {scale.x, 0, 0, scale.y, position.x, position.y};
            if (angle == 0) continue;
            const float radians = -angle * std::numbers::pi_v<float> / 180;
            const float sine = std::sin(radians), cosine = std::cos(radians);
            local = {cosine * scale.x, sine * scale.x, -sine * scale.y,
                     cosine * scale.y, position.x,     position.y};
        }
        for (std::size_t i = 0; i < kNodes; ++i) {
            const std::size_t parent = i - i % kGroupSize;
            world_[i] = i == parent ? local_[i] : local_[i].then(world_[parent]);
        }
        benchmark::ClobberMemory();
    }

private:
    struct NodeState {
        Point position, scale{1, 1};
        float angle = 0;
    };
    std::vector<Motion> motions_ = motions();
    std::vector<NodeState> states_ = std::vector<NodeState>(kNodes);
    std::vector<Affine> local_ = std::vector<Affine>(kNodes), world_ = local_;
};

void frames(benchmark::State& state) {
    Tree tree;
    Arrays arrays;
    bench::Comparison comparison(state, 4);
    const auto frame = [](auto& nodes) {
        nodes.update();
        nodes.updateTransforms();
    };
    for (auto _ : state) comparison.turn([&] { frame(tree); }, [&] { frame(arrays); });
}
BENCHMARK(frames)->Iterations(5000)->UseManualTime()->Unit(benchmark::kMicrosecond);

void updatesAlone(benchmark::State& state) {
    Tree tree;
    Arrays arrays;
    bench::Comparison comparison(state, 4);
    for (auto _ : state) comparison.turn([&] { tree.update(); }, [&] { arrays.update(); });
}
BENCHMARK(updatesAlone)->Iterations(5000)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
