// Layers that do anything to the tree, the stage and themselves from inside any of their calls, at random.
// The address checker sees what dies too early; the tree must stay whole and nothing may be left at the end.
#include <random>
#include <set>

#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/scene/key_dispatcher.h"
#include "engine/scene/stage.h"

using namespace engine;

namespace {

class Lifetimes : public Stage {};

std::mt19937 s_random;
bool s_acts = false;
std::vector<Ref<Node>> s_kept;

int anyOf(int count) {
    return static_cast<int>(s_random() % static_cast<unsigned>(count));
}

class Restless : public ColorLayer {
public:
    static inline std::set<Restless*> s_all;
    static Restless* create() {
        return createWith<Restless>([](Restless& layer) { return layer.init(); });
    }
    Restless() { s_all.insert(this); }
    ~Restless() override { s_all.erase(this); }
    bool init() override {
        ColorLayer::init();
        for (int i = 0; i < 5; ++i) changeItself();
        return true;
    }

    void update(float) override { act(); }
    void tick(float) { act(); }
    void called() { act(); }
    void keyBackClicked() override { act(); }
    bool touchBegan(Touch*, Event*) override { return act(), anyOf(2); }
    void touchMoved(Touch*, Event*) override { act(); }
    void touchEnded(Touch*, Event*) override { act(); }
    void touchesBegan(const TouchSet&, Event*) override { act(); }
    void touchesEnded(const TouchSet&, Event*) override { act(); }
    void enter() override { ColorLayer::enter(), actSometimes(); }
    void enterFinished() override { ColorLayer::enterFinished(), actSometimes(); }
    void exit() override { ColorLayer::exit(), actSometimes(); }
    void cleanUp() override { ColorLayer::cleanUp(), actSometimes(); }
    void draw() override { actSometimes(); }

private:
    void act() {
        if (!s_acts) return;
        for (int i = anyOf(3); i > 0; --i)
            anyOf(2) ? changeItself() : changeTheTree(anyOf(2) ? this : someone());
        setPosition(getPosition() + Point{1, 0});  // goes on using itself, whatever has happened
    }
    void actSometimes() {
        if (anyOf(12) == 0) act();
    }
    static Node* someone() {
        Node* node = Director::shared().getRunningScene();
        while (node && node->getChildrenCount() > 0 && anyOf(4) > 0)
            node = node->getChildAt(s_random() % node->getChildrenCount());
        return node;
    }

    FiniteAction* anyAction(int depth = 0) {
        const auto inner = [&] { return anyAction(depth + 1); };
        switch (anyOf(depth < 3 ? 9 : 4)) {
            case 0:
                return MoveTo::create(0.05f * static_cast<float>(anyOf(4)), {1, 2});
            case 1:
                return Call::create({this, &Restless::called});
            case 2:
                return FadeTo::create(0.1f, 9);
            case 3:
                return RemoveSelf::create();
            case 4:
                return Sequence::create({inner(), inner(), inner()});
            case 5:
                return Together::create({inner(), inner()});
            case 6:
                return Repeat::create(inner(), static_cast<unsigned>(anyOf(4)));
            case 7:
                return Targeted::create(this, inner());
            default:
                return RepeatForever::create(Sequence::create({inner(), Delay::create(0.1f)}));
        }
    }

    void changeItself() {
        switch (anyOf(10)) {
            case 0:
                return setTouchEnabled(anyOf(2));
            case 1:
                return TouchDispatcher::shared().addTargeted(this, anyOf(3), anyOf(2));
            case 2:
                return TouchDispatcher::shared().remove(this);
            case 3:
                return setKeypadEnabled(anyOf(2));
            case 4:
                return scheduleUpdate(anyOf(3));
            case 5:
                return unscheduleUpdate();
            case 6:
                return schedule(&Restless::tick, 0.05f * static_cast<float>(anyOf(3)));
            case 7:
                return scheduleOnce(&Restless::tick, 0.1f * static_cast<float>(anyOf(2)));
            default:
                runAction(anyAction());
        }
    }

    void changeTheTree(Node* node) {
        if (!node) return;
        switch (anyOf(10)) {
            case 0:
                return node->removeFromParent(anyOf(2));
            case 1:
                return node->removeAllChildren(anyOf(2));
            case 2:
                return node->stopAllActions();
            case 3:
                return node->setZOrder(anyOf(5) - 2);
            case 4:
                return s_kept.emplace_back(node), void();
            case 5:
                if (!s_kept.empty()) s_kept.erase(s_kept.begin() + anyOf(static_cast<int>(s_kept.size())));
                return;
            case 6:
                return bringBack(node);
            case 7:
                if (anyOf(8) == 0) changeTheScene();
                return;
            default:
                if (node->getChildrenCount() < 8 && s_all.size() < 500)
                    node->addChild(create(), anyOf(5) - 2);
        }
    }
    static void bringBack(Node* parent) {
        if (s_kept.empty() || dynamic_cast<Scene*>(s_kept.back().get())) return;
        const Ref<Node> child = s_kept.back();
        for (const Node* node = parent; node; node = node->getParent())
            if (child == node) return;
        parent->addChild(child.get());
    }
    static void changeTheScene() {
        Director& director = Director::shared();
        Scene* scene = Scene::create();
        for (int i = 0; i < 4; ++i) scene->addChild(create());
        const int how = anyOf(4);
        if (how == 0) return director.topScene(scene);
        if (how == 1) return director.replaceScene(scene);
        if (how == 2) director.popScene();
        director.pushScene(scene);
    }
};

TEST_F(Lifetimes, NothingDiesTooEarlyOrStays) {
    setLogSink([](const std::string&) {});
    for (unsigned seed = 0; seed < 300; ++seed) {
        s_random.seed(seed);
        s_acts = true;
        Scene* scene = showScene();
        for (int i = 0; i < 8; ++i) scene->addChild(Restless::create());
        for (int i = 0; i < 100; ++i) {
            const int finger = anyOf(2);
            if (anyOf(3) == 0) touchBegan({1, 1}, finger);
            if (anyOf(3) == 0) touchMoved({1, 2}, finger);
            if (anyOf(3) == 0) touchEnded({1, 2}, finger);
            if (anyOf(5) == 0) KeyDispatcher::shared().backClicked();
            frame(0.03);
            for (const Restless* layer : Restless::s_all) {
                const bool running = layer->getParent() && layer->getParent()->isRunning();
                ASSERT_EQ(layer->isRunning(), running) << "seed " << seed << ", frame " << i;
            }
        }
        s_acts = false;
        director.purge();
        s_kept.clear();
        // What was taken out without clean-up may keep itself by its pending calls.
        const std::vector<Ref<Node>> rest(Restless::s_all.begin(), Restless::s_all.end());
        for (const Ref<Node>& node : rest) node->cleanUp();
    }
    director.purge();
    EXPECT_EQ(Restless::s_all.size(), 0u);
    setLogSink(nullptr);
}

}  // namespace
