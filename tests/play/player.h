// A person with the phone in the hand, for play-throughs: starts the whole program without a window, looks at
// what shows, taps, drags, types, waits. Time is the test's own clock; nothing sleeps.
//
//     Player player;
//     player.tap("Ask the star");
//     player.tap("Yes");
//     player.waitFor("The star is asleep.");
//
// Everything that can't be found, reached or waited for ends the test with the line of the test and with what
// was on the screen instead.
// Where the variable PICTURES names a folder, each step leaves a picture there.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <source_location>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <vector>

#include "engine/base/services.h"
#include "engine/scene/director.h"
#include "phone/window/running_phone.h"
#include "support/temporary_folder.h"

namespace play {

// What a person looks for: a text on the screen (a plain string), a picture by its file's name, a node by its
// tag.
using Line = std::source_location;  // of the test, for what it is told
struct Target {
    enum class Kind { Text, Part, Picture, Tag };
    Target(const char* text, Line itsLine = Line::current()) : Target(Kind::Text, text, 0, itsLine) {}
    Target(std::string text, Line itsLine = Line::current())
        : Target(Kind::Text, std::move(text), 0, itsLine) {}
    Target(Kind itsKind, std::string itsName, int itsTag, Line itsLine)
        : kind(itsKind), name(std::move(itsName)), tag(itsTag), line(itsLine) {}
    std::string describe() const;

    Kind kind;
    std::string name;
    int tag;
    Line line;
};
inline Target part(std::string ofText, Line line = Line::current()) {
    return {Target::Kind::Part, std::move(ofText), 0, line};
}
inline Target picture(std::string file, Line line = Line::current()) {
    return {Target::Kind::Picture, std::move(file), 0, line};
}
inline Target tag(int number, Line line = Line::current()) {
    return {Target::Kind::Tag, "", number, line};
}

class Lost : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Player {
public:
    // A fresh phone; `prepare` may change its facts before the start.
    explicit Player(const std::function<void(phone::device::Profile&)>& prepare = {});
    ~Player();

    // ---- Looking
    // EXPECT_TRUE(player.sees("2")) tells what it saw instead.
    testing::AssertionResult sees(const Target& target);
    // The one in front when there are several; with everything that hides it taken into account only when it
    // is touched.
    engine::Node* find(const Target& target);
    template <class T>
    T* scene() const {
        engine::Scene* const scene = engine::Director::shared().getRunningScene();
        if (T* const found = dynamic_cast<T*>(scene)) return found;
        return scene ? dynamic_cast<T*>(scene->getChildAt(0)) : nullptr;
    }
    // Texts, pictures and tagged nodes on the screen, from back to front.
    std::string describe();
    engine::Image picture();

    // ---- Hands. They wait until the target is there and stands still.
    void tap(const Target& target);
    void hold(const Target& target, float seconds);
    // Points of the design, from the lower left corner.
    void tap(engine::Point place);
    void drag(const Target& target, engine::Point by, float seconds = 0.4f);
    void drag(engine::Point from, engine::Point to, float seconds = 0.4f);
    // Lets go while the finger is still moving.
    void flick(engine::Point from, engine::Point by);
    void dragTwoFingers(engine::Point first, engine::Point second, engine::Point by, float seconds = 0.4f);
    // Into the field that was tapped.
    void type(const std::string& text, Line line = Line::current());
    void pressReturn(Line line = Line::current());
    void back();

    // ---- Waiting, in seconds of the game's time. It runs as fast as it can, but no faster than the real one
    // while the job thread works, on an answer of the server for instance.
    static constexpr float kPatience = 15;
    void waitFor(const Target& target, float patience = kPatience);
    void waitUntilGone(const Target& target, float patience = kPatience);
    void waitUntil(const std::function<bool()>& condition, const std::string& what,
                   float patience = kPatience, Line line = Line::current());
    template <class T>
    T* waitForScene(float patience = kPatience, Line line = Line::current()) {
        waitUntil([this] { return scene<T>() != nullptr; }, "the scene " + nameOf(typeid(T)), patience, line);
        return scene<T>();
    }
    // Until nothing on the screen moves.
    void waitForStillness(float patience = kPatience, Line line = Line::current());
    void pass(float seconds);

    // ---- The phone
    void enterBackground();
    void enterForeground();
    void loseContext();
    phone::device::Phone& phone() { return running_->getPhone(); }
    // The loudest moment of what sounded since the last call; 1 is full scale.
    float loudness();
    // Of this step, with the number in front.
    void savePicture(const std::string& name);

private:
    struct Seen;
    std::vector<Seen> look();
    std::vector<Seen> lookFor(const Target& target);
    // Puts a finger on the target where it shows and gives the place.
    engine::Point touch(const Target& target);
    void frame();
    void fingerDown(int finger, engine::Point place);
    void fingerMove(int finger, engine::Point place);
    void fingerUp(int finger, engine::Point place);
    [[noreturn]] void giveUp(const std::string& what, Line line);
    static std::string nameOf(const std::type_info& type);

    TemporaryFolder folder_;
    engine::ManualClock clock_;
    float loudest_ = 0;
    std::unique_ptr<phone::window::RunningPhone> running_;
    int steps_ = 0;
};

}  // namespace play
