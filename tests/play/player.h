// A person with a phone in the hand, for play-throughs: starts the whole game as a process of its own without
// a window, looks at what shows, taps, drags, types, waits. Time passes only by what the test does.
//
//     LocalServer server;
//     Player player({.settings = server.settingsFile(), .options = {"--language", "th"}});
//     player.tap("Ask the star");
//     player.waitForScene("MyPageViewScene");
//     player.restart();
//     EXPECT_EQ(player.inside([] { return engine::Object::liveCount(); }), before);
//
// What can't be found, reached or waited for ends the test with the test's line and what showed instead. The
// test also fails when the game dies, a run-time check reports, or a file that the engine asks for is
// missing. Where the variable PICTURES names a folder, each step leaves a picture there, and SIZE=1080x2340
// makes the phone's glass as large where the test asks for no size. LOG=3 prints the game's log from that
// level on, even though all went well.
//
// Each folder below tests/play is a program, and each of its tests an entry of ctest: play/Suite.Name.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <memory>
#include <source_location>
#include <string>
#include <vector>

#include "engine/draw/image.h"
#include "play/inside.h"
#include "support/temporary_folder.h"

namespace play {

using game::DriverError;
using game::kDefaultTimeout;
using game::kDragSeconds;
using Line = std::source_location;  // of the test, for what it is told

// When walks take place: a Wednesday at 15:00 in Thailand. No day, week or month ends near it.
inline constexpr std::int64_t kStartTime = 1'801'641'600;

// What a person looks for: a plain string is a whole text on the screen.
struct Target : game::Target {
    Target(const char* text, Line itsLine = Line::current()) : Target(std::string(text), itsLine) {}
    Target(std::string text, Line itsLine = Line::current())
        : Target({Kind::Text, std::move(text)}, itsLine) {}
    Target(game::Target target, Line itsLine) : game::Target(std::move(target)), line(itsLine) {}

    Line line;
};
Target part(std::string ofText, Line line = Line::current());
Target picture(std::string file, Line line = Line::current());
Target tag(int number, Line line = Line::current());
Target ofClass(std::string name, Line line = Line::current());

// Within `Player::inside` only: the node in front.
inline engine::Node* node(const Target& target) {
    return driver().find(target);
}

// Something that was found. Places are points of the design, from the lower left corner.
struct ScreenMatch {
    engine::Rect box;     // of the part on the screen
    engine::Point place;  // its middle
    std::string text;
};

class GameProcess;
class Player;

struct Setup {
    std::string settings = {};  // file of hosts and keys; empty: the one beside the program
    std::vector<std::string> options =
        {};  // as ./play --help lists them: size, language, position, link, log
    // At every start, when the phone is there and the game is not yet: its clock, Facebook, the store.
    std::function<void(Player&)> prepare = {};
    std::string program = {};  // another build of `game`; no `inside` then
};

class Player {
public:
    // A fresh phone, with the game after its first frame.
    explicit Player(Setup setup = {});
    ~Player();

    // ---- The life of the game. The profile's folder outlasts it.
    void kill();
    // Kills it so much real time into `doing`, in the middle of whatever it does then.
    void killAfter(std::chrono::microseconds delay, const std::function<void()>& doing);
    void start();
    void restart() { kill(), start(); }
    // By its own will.
    bool hasEnded();
    Setup setup;  // of the next start
    std::string profileFolder() const { return folder_ / "profile"; }

    // ---- Looking. What lies behind a window is seen too; only a touch minds it.
    // EXPECT_TRUE(player.sees("2")) tells what it saw instead.
    testing::AssertionResult sees(const Target& target);
    // The one in front first.
    ScreenMatch find(const Target& target);
    std::vector<ScreenMatch> findAll(const Target& target);
    // The name of its class.
    std::string scene();
    // Texts, pictures and tagged nodes on the screen, from back to front.
    std::string describe();
    engine::Image picture();
    // Of this step, with its number in front, where PICTURES says.
    void savePicture(const std::string& name);
    // The loudest moment of what sounded since the last call; 1 is full scale.
    float loudness();

    // Runs a function that captures nothing on the game's GL thread, between two frames: to open a scene, to
    // count objects, to script the store. Arguments and result are what a Parcel takes. EXPECT works in
    // there.
    //     player.inside([](int id) { RedirectScene::setRedirectSceneID(id); }, 7);
    template <class Function, class... Arguments>
    auto inside(Function, const Arguments&... arguments) {
        using Call = RemoteCall<Function, Packed<Arguments>...>;
        Parcel parcel;
        (parcel.put<Packed<Arguments>>(arguments), ...);
        parcel = visit(Call::number, parcel);
        if constexpr (!std::is_void_v<typename Call::Result>) return parcel.take<typename Call::Result>();
    }

    // ---- Hands. They wait until the target is there and stands still.
    void tap(const Target& target);
    void tap(engine::Point place);
    void hold(const Target& target, float seconds);
    void hold(engine::Point place, float seconds);
    void drag(const Target& target, engine::Point by, float seconds = kDragSeconds);
    // Rests before it lets go.
    void drag(engine::Point from, engine::Point to, float seconds = kDragSeconds);
    // Lets go while the finger is still moving.
    void flick(engine::Point from, engine::Point by);
    void dragTwoFingers(engine::Point first, engine::Point second, engine::Point by,
                        float seconds = kDragSeconds);
    // Single motions. They take no time: the next frame feels them.
    void fingerDown(engine::Point place, int finger = 0);
    void fingerMove(engine::Point place, int finger = 0);
    void fingerUp(engine::Point place, int finger = 0);
    // Into the field that was tapped.
    void type(const std::string& text, Line line = Line::current());
    void pressReturn(Line line = Line::current());
    void back();

    // ---- Waiting, in seconds of the game's time. It runs as fast as it can, but waits for the game's other
    // threads and its server. After a request wait for its outcome, not for a time.
    void waitFor(const Target& target, float timeout = kDefaultTimeout);
    void waitUntilGone(const Target& target, float timeout = kDefaultTimeout);
    void waitForScene(const std::string& className, float timeout = kDefaultTimeout,
                      Line line = Line::current());
    void waitUntilNothingMoves(float timeout = kDefaultTimeout, Line line = Line::current());
    void waitUntil(const std::function<bool()>& condition, const std::string& what,
                   float timeout = kDefaultTimeout, Line line = Line::current());
    void pass(float seconds);
    void frame();

    // ---- Time. The phone's clock begins at kStartTime with each start, and goes with the frames.
    double clock();                 // seconds since 1970
    void setClock(double seconds);  // as the network does: no time passes by that
    // Without frames: the next one is that much later, for timers and for the phone's clock.
    void skip(double seconds);
    void setFrameRate(float framesPerSecond);
    // For playing together: this game goes on while the test attends to another, no faster than real time.
    void runInRealTime(bool keep = true);

    // ---- The phone and the world around it
    void enterBackground();
    void enterForeground();
    void loseContext();
    void setPosition(double latitude, double longitude);
    // Address and text of the web page on top; empty without one.
    std::string page();
    void followLink(const std::string& address, Line line = Line::current());
    // What the game did to the outside world in this run, each with its values: see phone/device/records.h.
    std::vector<std::vector<std::string>> records(const std::string& kind);
    // Of all runs so far.
    std::string log() const;
    // Files with this in their names may be missing: the test took them away, or the game only asks.
    void allowMissingFile(std::string partOfName) { allowedMissingFiles_.push_back(std::move(partOfName)); }
    // Any order of ./play --help: "facebook refused", "link app://room", "free-space 0". Gives its answer.
    std::string order(const std::string& words, Line line = Line::current());

private:
    Parcel visit(std::size_t number, const Parcel& arguments);
    // An order that leaves a picture.
    void act(const std::string& verb, const std::string& words, Line line = Line::current());
    [[noreturn]] void giveUp(const std::string& what, Line line);
    void finish();

    const TemporaryFolder folder_;
    std::unique_ptr<GameProcess> game_;
    std::vector<std::string> allowedMissingFiles_;
};

}  // namespace play
