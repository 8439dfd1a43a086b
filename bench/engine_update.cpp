// One frame of a full screen: 5,000 nodes, 2,000 of them under way. Beside it a plain loop over arrays that
// does the same sums: how far each motion is, the new place, scale or angle, and where every node then lies
// in the world.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cmath>
#include <numbers>

#include "engine/base/services.h"
#include "engine/scene/director.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace {

constexpr int kGroups = 50, kInGroup = 99, kNodes = kGroups * (1 + kInGroup), kMoving = 2000;
constexpr float kLong = 1e6f;  // seconds: no motion ends while it is measured
constexpr double kFrame = 1 / 60.0;

enum Kind { Move, Scale, Rotate };
Kind kindOf(int moving) {
    return moving % 4 < 2 ? Move : moving % 4 == 2 ? Scale : Rotate;
}
// Spread over the tree, groups included.
int nodeOf(int moving) {
    return moving * (kNodes / kMoving);
}

class Tree {
public:
    Tree() {
        director_.purge();
        setClock(&clock_);
        Scene* scene = Scene::create();
        std::vector<Node*> nodes;
        for (int group = 0; group < kGroups; ++group) {
            Node* parent = Node::create();
            scene->addChild(parent);
            nodes.push_back(parent);
            for (int i = 0; i < kInGroup; ++i) {
                nodes.push_back(Node::create());
                parent->addChild(nodes.back());
            }
        }
        for (int i = 0; i < kMoving; ++i) {
            Node* node = nodes[static_cast<std::size_t>(nodeOf(i))];
            if (kindOf(i) == Move)
                node->runAction(MoveTo::create(kLong, {300, 500}));
            else if (kindOf(i) == Scale)
                node->runAction(ScaleTo::create(kLong, 3));
            else
                node->runAction(RotateBy::create(kLong, 360));
        }
        director_.pushScene(scene);
        director_.frame(false);
    }
    ~Tree() {
        director_.purge();
        setClock(nullptr);
    }
    void frame() {
        clock_.now += kFrame;
        director_.frame(false);
    }
    // Walks the tree as drawing does; without a screen only the places are worked out.
    void visit() { director_.getRunningScene()->visit(); }

private:
    Director& director_ = Director::shared();
    ManualClock clock_;
};

class Arrays {
public:
    Arrays() : places_(kNodes), local_(kNodes), world_(kNodes) {
        for (int i = 0; i < kMoving; ++i) {
            const auto node = static_cast<std::size_t>(nodeOf(i));
            if (kindOf(i) == Move)
                motions_.push_back({Move, node, 0, kLong, {0, 0}, {300, 500}});
            else if (kindOf(i) == Scale)
                motions_.push_back({Scale, node, 0, kLong, {1, 1}, {3, 3}});
            else
                motions_.push_back({Rotate, node, 0, kLong, {0, 0}, {360, 0}});
        }
    }
    void frame() {
        for (Motion& motion : motions_) {
            motion.elapsed += kFrame;
            const float t =
                motion.elapsed >= motion.seconds ? 1 : static_cast<float>(motion.elapsed / motion.seconds);
            Place& place = places_[motion.node];
            if (motion.kind == Move)
                place.position = motion.from + (motion.to - motion.from) * t;
            else if (motion.kind == Scale)
                place.scale = motion.from + (motion.to - motion.from) * t;
            else
                place.angle = motion.from.x + (motion.to.x - motion.from.x) * t;
        }
        benchmark::ClobberMemory();
    }
    void visit() {
        for (const Motion& motion : motions_) {
            const auto& [position, scale, angle] = places_[motion.node];
            Affine& t = local_[motion.node];
            t = {scale.x, 0, 0, scale.y, position.x, position.y};
            if (angle != 0) {
                const float radians = -angle * std::numbers::pi_v<float> / 180;
                const float sine = std::sin(radians), cosine = std::cos(radians);
                t = {cosine * scale.x, sine * scale.x, -sine * scale.y,
                     cosine * scale.y, position.x,     position.y};
            }
        }
        for (std::size_t i = 0; i < kNodes; ++i) {
            const std::size_t parent = i - i % (1 + kInGroup);
            world_[i] = i == parent ? local_[i] : local_[i].then(world_[parent]);
        }
        benchmark::ClobberMemory();
    }

private:
    struct Motion {
        Kind kind;
        std::size_t node;
        double elapsed;
        float seconds;
        Point from, to;
    };
    struct Place {
        Point position, scale{1, 1};
        float angle = 0;
    };
    std::vector<Motion> motions_;
    std::vector<Place> places_;
    std::vector<Affine> local_, world_;
};

// Alternates both, so that whatever else the machine does falls on both alike.
template <class Step>
void compare(benchmark::State& state, Step step) {
    using Clock = std::chrono::steady_clock;
    Tree tree;
    Arrays arrays;
    std::chrono::duration<double> ours{}, plain{};
    for (auto _ : state) {
        const auto begin = Clock::now();
        step(tree);
        const auto middle = Clock::now();
        step(arrays);
        const auto end = Clock::now();
        ours += middle - begin;
        plain += end - middle;
        state.SetIterationTime(std::chrono::duration<double>(middle - begin).count());
    }
    state.counters["times_plain"] = ours / plain;
    state.counters["plain_us"] = 1e6 * plain.count() / static_cast<double>(state.iterations());
}

void updateAndPlace(benchmark::State& state) {
    compare(state, [](auto& nodes) {
        nodes.frame();
        nodes.visit();
    });
}
void updateAlone(benchmark::State& state) {
    compare(state, [](auto& nodes) { nodes.frame(); });
}
BENCHMARK(updateAndPlace)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(updateAlone)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
