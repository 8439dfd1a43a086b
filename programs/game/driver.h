// Eyes and hands on the running game: finds what shows, taps, drags, types and waits, frame by frame. The
// orders on the standard input call it, and through them a tester's script and the play-throughs. GL thread.
#pragma once

#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "game/common_pace.h"
#include "game/target.h"
#include "game/time_limit.h"

namespace engine {
class Node;
}
namespace phone::window {
class RunningPhone;
}

namespace game {

class DrivenTime;
struct VisibleNode;

// Something could not be found, reached or waited for; tells what was on the screen instead.
class DriverError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

inline constexpr float kDragSeconds = 0.4f;

class Driver {
public:
    // Without `time`, frames come by the real clock.
    explicit Driver(phone::window::RunningPhone& phone, DrivenTime* time = nullptr)
        : phone_(phone), time_(time) {}

    phone::window::RunningPhone& getPhone() { return phone_; }
    // Throws Lost in a game that is not driven.
    DrivenTime& getTime();

    // ---- Frames
    // Unless it has started already. Until then the phone can be prepared.
    void start();
    // Gives the seconds of it that count against somebody's patience.
    double frame();
    void pass(float seconds);
    // Nothing: as many as the game asks for.
    void setFrameRate(std::optional<float> framesPerSecond) { frameRate_ = framesPerSecond; }
    // A driven game that plays with others goes on between orders, and no faster than real time.
    void runInRealTime(bool keep) { runsInRealTime_ = keep; }
    bool runsInRealTime() const { return runsInRealTime_ || !time_; }
    // Or it keeps the pace of the other games that name this file. Empty: its own again.
    void setCommonPaceFile(const std::string& file);
    // Between orders: a frame when the others are ahead, else a short rest. False without a common pace.
    bool keepUpWithOtherGames();

    // ---- Eyes
    // The one in front when there are several.
    engine::Node* find(const Target& target);
    std::string describe();
    void waitUntil(const std::function<bool()>& condition, const std::string& what,
                   float timeout = kDefaultTimeout);
    void waitFor(const Target& target, float timeout = kDefaultTimeout);
    void waitUntilGone(const Target& target, float timeout = kDefaultTimeout);
    void waitForScene(const std::string& name, float timeout = kDefaultTimeout);
    // Until nothing on the screen moves.
    void waitUntilNothingMoves(float timeout = kDefaultTimeout);

    // ---- Hands. They wait until the target is there and stands still, and give up if a window stays over
    // it.
    void hold(const Target& target, float seconds);
    void tap(const Target& target) { hold(target, 0); }
    // From a place, the finger rests before it lets go, and so throws nothing.
    void drag(const Target& target, engine::Point by, float seconds = kDragSeconds);
    // Lets go while the finger is still moving.
    void flick(const Target& target, engine::Point by);
    void dragTwoFingers(engine::Point first, engine::Point second, engine::Point by,
                        float seconds = kDragSeconds);
    // Into the field that was tapped.
    void type(const std::string& text);
    void pressReturn();
    void back();
    // These take no time: the next frame delivers them.
    void fingerDown(int finger, engine::Point place);
    void fingerMove(int finger, engine::Point place);
    void fingerUp(int finger, engine::Point place);

private:
    double frameSeconds() const;
    std::vector<VisibleNode> waitUntilTargetIsStill(const Target& target);
    // Puts a finger on the target and gives the place.
    engine::Point touch(const Target& target);
    // Moves fingers 0, 1, ... from these places.
    void slide(std::initializer_list<engine::Point> from, engine::Point by, float seconds);
    void lift(int finger, engine::Point place);
    [[noreturn]] void giveUp(const std::string& what);

    phone::window::RunningPhone& phone_;
    DrivenTime* const time_;
    std::optional<float> frameRate_;
    std::optional<CommonPace> commonPace_;
    bool started_ = false, runsInRealTime_ = false;
};

}  // namespace game
