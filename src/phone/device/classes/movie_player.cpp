#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

// Shows a panel with the movie's name. Nothing decodes movies here, so one that plays has finished in the
// pass after: whoever waits for it goes on.
void defineMoviePlayer(Phone& phone) {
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
    const auto stop = [&phone] {
        phone.screen.movie.reset();
        ++phone.screen.changes;
        return true;
    };

    phone.machine.define(classPath("QXMoviePlayer"));
    phone.machine.define(classPath("QXMoviePlayerManager"))
        .staticMethod("setFile", "(Ljava/lang/String;)Z", setFile)
        .staticMethod("setUri", "(Ljava/lang/String;)Z", setFile)
        .staticMethod("setRect", "(FFFF)Z",
                      [change](jfloat x, jfloat y, jfloat width, jfloat height) {
                          return change([&](MoviePanel& movie) { movie.rectangle = {x, y, width, height}; });
                      })
        .staticMethod(
            "play", "()Z",
            [&phone, change, stop] {
                phone.records.add("movie", {"play"});
                phone.deliver([&phone] {
                    phone.machine.callNative(classPath("QXMoviePlayer"), "nativeCallbackMovieStarted");
                });
                phone.queue.post([&phone, stop] {
                    stop();
                    phone.deliver([&phone] {
                        phone.machine.callNative(classPath("QXMoviePlayer"), "nativeCallbackMovieFinished");
                    });
                });
                return change([](MoviePanel& movie) { movie.playing = true, movie.paused = false; });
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
