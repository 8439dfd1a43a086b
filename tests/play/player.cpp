#include "play/player.h"

#include <cxxabi.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "engine/draw/view.h"
#include "engine/nodes/nine_part_sprite.h"
#include "engine/scene/layer.h"
#include "engine/scene/touch_dispatcher.h"
#include "framework/start/framework_start.h"
#include "phone/audio/rendered_output.h"

namespace play {

using namespace engine;
using namespace std::chrono_literals;

namespace {

constexpr float kFrame = 1 / 60.0f;
constexpr float kStill = 1.5f;  // points in a frame that a finger can still follow
constexpr auto kRealPatience = 10s;

// The framework's sound device keeps the output that it found first.
phone::audio::RenderedOutput* sound() {
    static phone::audio::RenderedOutput* const output = [] {
        auto fresh = phone::audio::openRenderedOutput();
        phone::audio::RenderedOutput* const found = fresh.get();
        if (found)
            phone::audio::useOutput(std::move(fresh));
        else
            phone::audio::useOutput(phone::audio::openSilentOutput());
        return found;
    }();
    return output;
}

Texture* textureOf(Node* node) {
    if (auto* const sprite = dynamic_cast<Sprite*>(node)) return sprite->getTexture();
    if (auto* const sprite = dynamic_cast<NinePartSprite*>(node)) return sprite->getTexture();
    return nullptr;
}

std::string textOf(Node* node) {
    auto* const texted = dynamic_cast<Texted*>(node);
    return texted ? texted->getString() : "";
}

std::string placeOf(Point place) {
    return std::to_string(int(place.x)) + "," + std::to_string(int(place.y));
}

std::string shorten(std::string name) {
    return name.substr(name.rfind('/') + 1);
}

bool isAbove(const Node* ancestor, const Node* node) {
    while (node && node != ancestor) node = node->getParent();
    return node != nullptr;
}

}  // namespace

// ---- What shows

struct Player::Seen {
    Ref<Node> node;
    Rect box;     // of the part on the screen
    Point place;  // its middle
};

std::string Target::describe() const {
    switch (kind) {
        case Kind::Text:
            return "the text \"" + name + "\"";
        case Kind::Part:
            return "a text with \"" + name + "\" in it";
        case Kind::Picture:
            return "the picture " + name;
        default:
            return "a node with the tag " + std::to_string(tag);
    }
}

std::vector<Player::Seen> Player::look() {
    const Rect screen({}, Director::shared().getWinSize());
    std::vector<Seen> seen;
    const std::function<void(Node*)> walk = [&](Node* node) {
        if (!node->isVisible()) return;
        const auto& children = node->getChildren();
        const auto inFront = std::find_if(children.begin(), children.end(),
                                          [](const Ref<Node>& child) { return child->getZOrder() >= 0; });
        for (auto i = children.begin(); i != inFront; ++i) walk(i->get());
        const Rect box = node->getNodeToWorldTransform().apply(Rect({}, node->getContentSize()));
        const Point low{std::max(box.getMinX(), 0.0f), std::max(box.getMinY(), 0.0f)};
        const Point high{std::min(box.getMaxX(), screen.size.width),
                         std::min(box.getMaxY(), screen.size.height)};
        auto* const tinted = dynamic_cast<Tinted*>(node);
        if (high.x > low.x && high.y > low.y && !(tinted && tinted->getOpacity() == 0))
            seen.push_back({node, Rect(low, {high.x - low.x, high.y - low.y}), (low + high) * 0.5f});
        for (auto i = inFront; i != children.end(); ++i) walk(i->get());
    };
    if (Node* const scene = Director::shared().getRunningScene()) walk(scene);
    if (Node* const node = Director::shared().getNotificationNode()) walk(node);
    return seen;
}

std::vector<Player::Seen> Player::lookFor(const Target& target) {
    Texture* const wanted =
        target.kind == Target::Kind::Picture ? TextureCache::shared().textureForKey(target.name) : nullptr;
    std::vector<Seen> seen = look();
    std::erase_if(seen, [&](const Seen& one) {
        switch (target.kind) {
            case Target::Kind::Text:
                return textOf(one.node.get()) != target.name;
            case Target::Kind::Part:
                return textOf(one.node.get()).find(target.name) == std::string::npos;
            case Target::Kind::Picture:
                return !wanted || textureOf(one.node.get()) != wanted;
            default:
                return one.node->getTag() != target.tag;
        }
    });
    std::reverse(seen.begin(), seen.end());  // the one in front first
    return seen;
}

bool Player::sees(const Target& target) {
    return !lookFor(target).empty();
}

Node* Player::find(const Target& target) {
    const auto seen = lookFor(target);
    if (seen.empty()) giveUp("Could not see " + target.describe());
    return seen.front().node.get();
}

std::string Player::describe() {
    std::string text;
    for (const Seen& seen : look()) {
        const std::string words = textOf(seen.node.get());
        const std::string picture = shorten(TextureCache::shared().keyOf(textureOf(seen.node.get())));
        if (words.empty() && picture.empty()) continue;
        text += "  " + (words.empty() ? picture : "\"" + words + "\"") + " at " + placeOf(seen.place) + "\n";
    }
    return text.empty() ? "  nothing\n" : text;
}

void Player::giveUp(const std::string& what) {
    savePicture("lost");
    throw Lost(what + ". The screen shows, from back to front:\n" + describe());
}

std::string Player::nameOf(const std::type_info& type) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return name ? name.get() : type.name();
}

// ---- Start and end

Player::Player(const std::function<void(phone::device::Profile&)>& prepare) {
    sound();
    setClock(&clock_);
    phone::device::Profile profile = phone::device::loadProfile(folder_.path());
    if (prepare) prepare(profile);
    running_ = std::make_unique<phone::window::RunningPhone>(std::move(profile),
                                                             phone::window::Options{.visible = false});
    if (!running_->start()) throw Lost("The program did not start");
    frame();
}

Player::~Player() {
    Director::shared().purge();
    tamselBaseTerminateGlobals(nullptr);
    running_.reset();
    setClock(nullptr);
}

void Player::frame() {
    clock_.now += kFrame;
    running_->frame();
    if (!sound()) return;
    for (const float sample : sound()->render(17ms)) loudest_ = std::max(loudest_, std::abs(sample));
}

float Player::loudness() {
    return std::exchange(loudest_, 0);
}

// ---- Hands

void Player::fingerDown(int finger, Point place) {
    running_->getInput().touchDown(finger, View::shared().pointsToPixels(place));
    frame();
}
void Player::fingerMove(int finger, Point place) {
    running_->getInput().touchMove(finger, View::shared().pointsToPixels(place));
}
void Player::fingerUp(int finger, Point place) {
    running_->getInput().touchUp(finger, View::shared().pointsToPixels(place));
    frame();
}

Point Player::touch(const Target& target) {
    waitFor(target);
    std::vector<Seen> before, now = lookFor(target);
    const auto standsStill = [&] {
        before = std::exchange(now, lookFor(target));
        return !now.empty() && !before.empty() && before.front().node == now.front().node &&
               distance(before.front().place, now.front().place) <= kStill;
    };
    waitUntil(standsStill, target.describe() + " to stand still");
    std::string why;
    for (const Seen& seen : now) {
        fingerDown(0, seen.place);
        Node* const owner = TouchDispatcher::shared().getOwner(0);
        if (!owner || isAbove(owner, seen.node.get())) return seen.place;
        // A caption lying on the button of somebody else is fine, a window in front is not.
        const auto all = look();
        const auto order = [&](const Node* node) {
            return std::find_if(all.begin(), all.end(), [&](const Seen& one) { return one.node == node; });
        };
        if (order(owner) < order(seen.node.get())) return seen.place;
        running_->getInput().cancelTouches();
        why = nameOf(typeid(*owner)) + " lies over it at " + placeOf(seen.place);
    }
    giveUp("Could not touch " + target.describe() + ": " + why);
}

void Player::tap(const Target& target) {
    const Point place = touch(target);
    fingerUp(0, place);
    savePicture("tap");
}

void Player::tap(Point place) {
    fingerDown(0, place);
    fingerUp(0, place);
    savePicture("tap");
}

void Player::hold(const Target& target, float seconds) {
    const Point place = touch(target);
    pass(seconds);
    fingerUp(0, place);
    savePicture("hold");
}

void Player::drag(const Target& target, Point by, float seconds) {
    const Point from = touch(target);
    const int steps = std::max(int(seconds / kFrame), 1);
    for (int i = 1; i <= steps; ++i) {
        fingerMove(0, from + by * (float(i) / float(steps)));
        frame();
    }
    fingerUp(0, from + by);
    savePicture("drag");
}

void Player::drag(Point from, Point to, float seconds) {
    constexpr float kRest = 0.2f;  // a finger that stops before it lets go throws nothing
    fingerDown(0, from);
    const int steps = std::max(int(seconds / kFrame), 1);
    for (int i = 1; i <= steps; ++i) {
        fingerMove(0, from + (to - from) * (float(i) / float(steps)));
        frame();
    }
    pass(kRest);
    fingerUp(0, to);
    savePicture("drag");
}

void Player::flick(Point from, Point by) {
    constexpr int kSteps = 6;
    fingerDown(0, from);
    for (int i = 1; i <= kSteps; ++i) {
        fingerMove(0, from + by * (float(i) / kSteps));
        frame();
    }
    fingerUp(0, from + by);
    savePicture("flick");
}

void Player::dragTwoFingers(Point first, Point second, Point by, float seconds) {
    fingerDown(0, first);
    fingerDown(1, second);
    const int steps = std::max(int(seconds / kFrame), 1);
    for (int i = 1; i <= steps; ++i) {
        const Point moved = by * (float(i) / float(steps));
        fingerMove(0, first + moved);
        fingerMove(1, second + moved);
        frame();
    }
    fingerUp(0, first + by);
    fingerUp(1, second + by);
    savePicture("two-fingers");
}

void Player::type(const std::string& text) {
    running_->getInput().type(text);
    frame();
    savePicture("type");
}
void Player::pressReturn() {
    running_->getInput().pressReturn();
    frame();
    savePicture("return");
}
void Player::back() {
    running_->getInput().pressBack();
    frame();
    savePicture("back");
}

// ---- Waiting

void Player::pass(float seconds) {
    for (int i = int(std::lround(seconds / kFrame)); i > 0; --i) frame();
}

void Player::waitUntil(const std::function<bool()>& condition, const std::string& what, float patience) {
    const double end = clock_.now + patience;
    while (clock_.now < end) {
        if (condition()) return;
        frame();
    }
    // Other threads may still be at work: from here on the game's time runs no faster than theirs.
    using Real = std::chrono::steady_clock;
    const auto last = Real::now() + kRealPatience;
    for (auto next = Real::now(); Real::now() < last; std::this_thread::yield()) {
        if (Real::now() < next) continue;
        next += 16ms;
        if (condition()) return;
        frame();
    }
    giveUp("Waited " + std::to_string(int(patience)) + " s for " + what);
}

void Player::waitFor(const Target& target, float patience) {
    waitUntil([&] { return sees(target); }, target.describe(), patience);
}

void Player::waitUntilGone(const Target& target, float patience) {
    waitUntil([&] { return !sees(target); }, target.describe() + " to go", patience);
}

void Player::waitForStillness(float patience) {
    constexpr int kStillFrames = 4;
    std::vector<std::pair<const Node*, Rect>> before;
    int still = 0;
    const auto stands = [&] {
        std::vector<std::pair<const Node*, Rect>> now;
        for (const Seen& seen : look()) now.emplace_back(seen.node.get(), seen.box);
        still = now == before ? still + 1 : 0;
        before = std::move(now);
        return still >= kStillFrames;
    };
    waitUntil(stands, "the screen to stand still", patience);
}

// ---- The phone

void Player::enterBackground() {
    running_->enterBackground();
    frame();
}
void Player::enterForeground() {
    running_->enterForeground();
    frame();
}
void Player::loseContext() {
    running_->loseContext();
}

Image Player::picture() {
    auto picture = running_->takePicture();
    if (!picture) throw Lost("This machine can't draw, so there is no picture");
    return std::move(*picture);
}

void Player::savePicture(const std::string& name) {
    const char* const folder = std::getenv("PICTURES");
    if (!folder || !*folder) return;
    const auto* const test = testing::UnitTest::GetInstance()->current_test_info();
    char number[8];
    std::snprintf(number, sizeof number, "%03d", ++steps_);
    if (const auto picture = running_->takePicture())
        picture->writePng(std::string(folder) + "/" + (test ? test->name() : "play") + "-" + number + "-" +
                          name + ".png");
}

}  // namespace play
