// The orders that play the game: looking, hands, waiting, and the time of a driven game.
#include "engine/scene/director.h"
#include "framework/core/util/time_helper.h"
#include "game/driven_time.h"
#include "game/orders.h"
#include "game/sight.h"
#include "phone/window/running_phone.h"

namespace game {

namespace {

using engine::Point;

constexpr float kHoldSeconds = 1;

Target lastTarget(Words& words) {
    Target target = Target::read(words);
    words.end();
    return target;
}

void find(Errand& errand) {
    for (const Seen& seen : lookFor(lastTarget(errand.words)))
        errand.answer += wordsOf(seen.box.origin) + " " +
                         wordsOf({seen.box.size.width, seen.box.size.height}) + " " +
                         Words::quoted(seen.text()) + "\n";
}

void savePicture(Errand& errand) {
    if (errand.words.isEmpty()) throw Words::Wrong();
    const std::string file = errand.folder / errand.words.rest();
    const auto picture = errand.driver.getPhone().takePicture();
    if (!picture) throw Lost("This machine can't draw, so there is no picture");
    if (!picture->writePng(file)) throw Lost("Can't write " + file);
}

void moveFinger(Errand& errand) {
    Words& words = errand.words;
    const auto move = words.take("down")   ? &Driver::fingerDown
                      : words.take("move") ? &Driver::fingerMove
                      : words.take("up")   ? &Driver::fingerUp
                                           : throw Words::Wrong();
    const Point place = words.point();
    (errand.driver.*move)(words.lastNumberOr(0), place);
}

// Something of the driver's with a target and a number of seconds.
template <void (Driver::*function)(const Target&, float), float usual>
void withTarget(Errand& errand) {
    const Target target = Target::read(errand.words);
    (errand.driver.*function)(target, errand.words.lastNumberOr(usual));
}

double notNegative(Words& words) {
    const double number = words.number<double>();
    if (number < 0) throw Words::Wrong();
    return number;
}

constexpr Order kOrders[] = {
    {"look", "", "tell what shows", [](Errand& errand) { errand.answer = errand.driver.describe(); }},
    {"find", "TARGET", "left, bottom, width, height and text of each one, from the front", find},
    {"scene", "", "the class of the running scene", [](Errand& errand) { errand.answer = sceneName(); }},
    {"state", "", "running, background or ended",
     [](Errand& errand) {
         auto& phone = errand.driver.getPhone();
         errand.answer = phone.hasEnded()                  ? "ended"
                         : phone.getPhone().inBackground() ? "background"
                                                           : "running";
     }},
    {"save", "FILE", "a picture of the screen, as PNG", savePicture},

    {"tap", "TARGET", "as soon as it is there and stands still",
     [](Errand& errand) { errand.driver.tap(lastTarget(errand.words)); }},
    {"hold", "TARGET [SECONDS]", "a long press", withTarget<&Driver::hold, kHoldSeconds>},
    {"drag", "TARGET DX DY [SECONDS]", "pull it by so many points",
     [](Errand& errand) {
         const Target target = Target::read(errand.words);
         const Point by = errand.words.point();
         errand.driver.drag(target, by, errand.words.lastNumberOr(kDragSeconds));
     }},
    {"flick", "TARGET DX DY", "pull quickly and let go on the way",
     [](Errand& errand) {
         const Target target = Target::read(errand.words);
         errand.driver.flick(target, errand.words.point());
     }},
    {"drag-two", "X Y X Y DX DY [SECONDS]", "pull with two fingers",
     [](Errand& errand) {
         const Point first = errand.words.point(), second = errand.words.point(), by = errand.words.point();
         errand.driver.dragTwoFingers(first, second, by, errand.words.lastNumberOr(kDragSeconds));
     }},
    {"finger", "down|move|up X Y [NUMBER]", "one motion, felt in the next frame", moveFinger},
    {"type", "TEXT", "into the field that was tapped",
     [](Errand& errand) { errand.driver.type(errand.words.rest()); }},
    {"return", "", "press the keyboard's return key", [](Errand& errand) { errand.driver.pressReturn(); }},
    {"back", "", "press the back key", [](Errand& errand) { errand.driver.back(); }},

    {"wait", "SECONDS", "let the game's time pass",
     [](Errand& errand) { errand.driver.pass(float(notNegative(errand.words))); }},
    {"frame", "", "let one frame pass; tells its seconds, 0 if the game waited for other threads",
     [](Errand& errand) { errand.answer = wordOf(errand.driver.frame()); }},
    {"wait-for", "TARGET [SECONDS]", "until it shows", withTarget<&Driver::waitFor, kPatience>},
    {"wait-gone", "TARGET [SECONDS]", "until it has gone", withTarget<&Driver::waitUntilGone, kPatience>},
    {"wait-scene", "CLASS [SECONDS]", "until that scene runs",
     [](Errand& errand) {
         const std::string name = errand.words.word();
         errand.driver.waitForScene(name, errand.words.lastNumberOr(kPatience));
     }},
    {"wait-still", "[SECONDS]", "until nothing moves",
     [](Errand& errand) { errand.driver.waitForStillness(errand.words.lastNumberOr(kPatience)); }},

    {"clock", "[SECONDS]", "the phone's clock, counted from 1970; driven: set it",
     [](Errand& errand) {
         if (!errand.words.isEmpty()) errand.driver.getTime().setWallClock(notNegative(errand.words));
         errand.answer = wordOf(tamselBase::util::QVTimeHelper::getMilliTimeAsDouble() / 1000);
     }},
    {"skip", "SECONDS", "driven: move both clocks on without a frame",
     [](Errand& errand) { errand.driver.getTime().moveClocks(notNegative(errand.words)); }},
    {"frame-rate", "[NUMBER]", "driven: frames in a second; without a number, as the game asks",
     [](Errand& errand) {
         errand.driver.getTime();
         const float rate = errand.words.isEmpty() ? 0 : float(notNegative(errand.words));
         errand.driver.setFrameRate(rate > 0 ? std::optional(rate) : std::nullopt);
     }},
    {"real-pace", "on|off", "driven: go on between orders, no faster than real time",
     [](Errand& errand) { errand.driver.keepRealPace(errand.words.isOn()); }},
    {"common-pace", "[FILE]", "driven: go in step with the other games that name this file",
     [](Errand& errand) { errand.driver.keepCommonPace(errand.words.isEmpty() ? "" : errand.words.rest()); }},
    {"loudness", "", "driven: the loudest moment since the last time, 0 to 1",
     [](Errand& errand) { errand.answer = wordOf(errand.driver.getTime().takeLoudness()); }},
};

}  // namespace

std::span<const Order> playOrders() {
    return kOrders;
}

}  // namespace game
