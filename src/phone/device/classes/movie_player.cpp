#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

static constexpr std::chrono::seconds kMovieLength{2};

// Movies aren't decoded. A panel shows the movie's name for a moment, and then the game is notified that the
// movie has ended.
void defineMoviePlayerClasses(Phone& phone) {
    const auto change = [&phone](auto what) {
        if (!phone.screen.movie) phone.screen.movie.emplace();
        what(*phone.screen.movie);
        ++phone.screen.changes;
        return true;
    };
    const auto setFile = [&phone, change](const java::Text& file) {
        phone.records.add("movie", {"file", file.value_or("")});
        return change([&](MoviePanel& movie) { movie.file = file.value_or(""); });
    };
    const auto stop = [change] {
        return change([](MoviePanel& movie) { movie.playing = movie.paused = false; });
    };
    const auto notifyGame = [&phone](const char* callback) {
        phone.deliver([&phone, callback] { phone.machine.callNative(classPath("QXMoviePlayer"), callback); });
    };

    phone.machine.define(classPath("QXMoviePlayer"));
    phone.machine.define(classPath("QXMoviePlayerManager"))
        .staticMethod("setFile", "(Ljava/lang/String;)Z", setFile)
        .staticMethod("setUri", "(Ljava/lang/String;)Z", setFile)
        .staticMethod("setRect", "(FFFF)Z",
                      [change](jfloat x, jfloat y, jfloat width, jfloat height) {
                          return change([&](MoviePanel& movie) { movie.rectangle = {x, y, width, height}; });
                      })
        .staticMethod("play", "()Z",
                      [&phone, change, stop, notifyGame] {
                          phone.records.add("movie", {"play"});
                          change([](MoviePanel& movie) {
                              movie.playing = true;
                              movie.paused = false;
                              ++movie.plays;
                          });
                          notifyGame("nativeCallbackMovieStarted");
                          phone.queue.postAfter(kMovieLength,
                                                [&phone, stop, notifyGame, play = phone.screen.movie->plays] {
                                                    const MoviePanel& movie = *phone.screen.movie;
                                                    if (movie.plays != play || !movie.playing || movie.paused)
                                                        return;
                                                    stop();
                                                    notifyGame("nativeCallbackMovieFinished");
                                                });
                          return true;
                      })
        .staticMethod("stop", "()Z", stop)
        .staticMethod("pause", "()Z",
                      [change] { return change([](MoviePanel& movie) { movie.paused = movie.playing; }); })
        .staticMethod("isPaused", "()Z",
                      [&phone] { return phone.screen.movie && phone.screen.movie->paused; })
        .staticMethod("isPlaying", "()Z",
                      [&phone] {
                          return phone.screen.movie && phone.screen.movie->playing &&
                                 !phone.screen.movie->paused;
                      })
        .staticMethod("onSuspend", "()V", [] {})
        .staticMethod("onResume", "()V", [] {});
}

}  // namespace phone::device
