#include "play/player.h"

#include <cxxabi.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "engine/draw/view.h"
#include "engine/nodes/nine_part_sprite.h"
#include "engine/scene/layer.h"
#include "engine/scene/touch_dispatcher.h"
#include "engine/ui/edit_box.h"
#include "framework/core/threading/artillery_std.h"
#include "framework/start/framework_start.h"
#include "phone/audio/rendered_output.h"

namespace play {

using namespace engine;
using namespace std::chrono_literals;

namespace {

constexpr float kFrame = 1 / 60.0f;
constexpr float kStill = 1.5f;  // points in a frame that a finger can still follow
constexpr auto kRealPatience = 5s;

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

testing::AssertionResult Player::sees(const Target& target) {
    const auto seen = lookFor(target);
    if (seen.empty())
        return testing::AssertionFailure() << target.describe() << " is not there. " << describe();
    return testing::AssertionSuccess() << target.describe() << " is at " << placeOf(seen.front().place);
}

Node* Player::find(const Target& target) {
    const auto seen = lookFor(target);
    if (seen.empty()) giveUp("Could not see " + target.describe(), target.line);
    return seen.front().node.get();
}

std::string Player::describe() {
    Node* const running = Director::shared().getRunningScene();
    const Node* const layer = running ? running->getChildAt(0) : nullptr;
    std::string text = running ? nameOf(layer ? typeid(*layer) : typeid(*running)) : "No scene";
    text += " shows, from back to front:";
    std::string before;  // many of one kind go into one line
    for (const Seen& seen : look()) {
        const Node* const node = seen.node.get();
        std::string name = textOf(seen.node.get());
        if (!name.empty()) name = "\"" + name + "\"";
        if (name.empty()) name = shorten(TextureCache::shared().keyOf(textureOf(seen.node.get())));
        if (node->getTag() != Node::kNoTag)
            name =
                (name.empty() ? nameOf(typeid(*node)) : name) + " with tag " + std::to_string(node->getTag());
        if (name.empty()) continue;
        text += name == before ? "  " : "\n  " + name + " at ";
        text += placeOf(seen.place);
        before = name;
    }
    return text + "\n";
}

void Player::giveUp(const std::string& what, Line line) {
    savePicture("lost");
    throw Lost(std::string(line.file_name()) + ":" + std::to_string(line.line()) + ": " + what + ". " +
               describe());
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
    static auto& jobs = static_cast<tamselBase::Threading::generic::Artillery_Std&>(
        *tamselBase::Threading::Artillery::init());
    jobs.waitUntilIdle(17ms);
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
    if (phone().inBackground()) giveUp("The game is in the background, nobody can touch it", target.line);
    if (const auto& app = phone().screen.app)
        giveUp(app->name + " lies over the game (" + app->text + "), back() closes it", target.line);
    waitFor(target);
    std::vector<Seen> before, now = lookFor(target);
    const auto standsStill = [&] {
        before = std::exchange(now, lookFor(target));
        return !now.empty() && !before.empty() && before.front().node == now.front().node &&
               distance(before.front().place, now.front().place) <= kStill;
    };
    waitUntil(standsStill, target.describe() + " to stand still", kPatience, target.line);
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
    giveUp("Could not touch " + target.describe() + ": " + why, target.line);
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

void Player::type(const std::string& text, Line line) {
    if (!EditBox::getEditing()) giveUp("No field is open to type \"" + text + "\" into", line);
    running_->getInput().type(text);
    frame();
    savePicture("type");
}
void Player::pressReturn(Line line) {
    if (!EditBox::getEditing()) giveUp("No field is open for the return key", line);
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

void Player::waitUntil(const std::function<bool()>& condition, const std::string& what, float patience,
                       Line line) {
    const double end = clock_.now + patience;
    while (clock_.now < end) {
        if (condition()) return;
        if (Director::shared().hasEnded()) giveUp("The game ended, there is no waiting for " + what, line);
        frame();
    }
    // Threads of their own may still be at work: from here on the game's time runs no faster than theirs.
    using Real = std::chrono::steady_clock;
    const auto last = Real::now() + kRealPatience;
    for (auto next = Real::now(); Real::now() < last; std::this_thread::yield()) {
        if (Real::now() < next) continue;
        next += 16ms;
        if (condition()) return;
        frame();
    }
    char seconds[16];
    std::snprintf(seconds, sizeof seconds, "%g", double(patience));
    giveUp("Waited " + std::string(seconds) + " s for " + what, line);
}

void Player::waitFor(const Target& target, float patience) {
    waitUntil([&] { return !lookFor(target).empty(); }, target.describe(), patience, target.line);
}

void Player::waitUntilGone(const Target& target, float patience) {
    waitUntil([&] { return lookFor(target).empty(); }, target.describe() + " to go", patience, target.line);
}

void Player::waitForStillness(float patience, Line line) {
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
    waitUntil(stands, "the screen to stand still", patience, line);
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
    const auto picture = running_->takePicture();
    if (!picture) return;
    std::string file = folder;
    std::filesystem::create_directories(file);
    if (const auto* const test = testing::UnitTest::GetInstance()->current_test_info())
        file += std::string("/") + test->test_suite_name() + "." + test->name();
    char step[8];
    std::snprintf(step, sizeof step, "-%03d-", ++steps_);
    file += step + name + ".png";
    if (!picture->writePng(file)) throw Lost("Can't write " + file);
}

}  // namespace play
