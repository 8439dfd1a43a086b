#include "framework/media/bridge/movie_player.h"

#include <algorithm>
#include <array>

#include "engine/draw/view.h"
#include "framework/core/storage/storage.h"
#include "framework/media/bridge/java_call.h"

namespace tamselApp::movie {

using tamselBase::kResultFailed;
using tamselBase::kResultOk;

namespace {

template <class R = void, class... A>
R callJava(const char* method, const char* signature, A... arguments) {
    return tamselBase::Java::call<R>("QXMoviePlayerManager", method, signature, arguments...);
}

int result(bool succeeded) {
    return succeeded ? kResultOk : kResultFailed;
}

}  // namespace

class QXMoviePlayer_android : public QXMoviePlayerInterface {
public:
    QXMoviePlayer_android() {
        const engine::Size window = engine::View::shared().getDesignSize();
        QXMoviePlayer_android::setViewRect({0, 0, window.width, window.height});
    }

    void statusChanged(MOVIE_STATUS status) override {
        if (status == MOVIE_SUSPEND) callJava("onSuspend", "()V");
        if (status == MOVIE_RESUME) callJava("onResume", "()V");
    }

    int setFile(const char* name) override {
        std::array<char, 1024> path{};
        if (!name || tamselBase::QVStorage::lookupFilePath(name, tamselBase::STORAGE_USUAL, path.data(),
                                                           path.size() - 1) < 0)
            return kResultFailed;
        return result(
            callJava<bool>("setFile", "(Ljava/lang/String;)Z", static_cast<const char*>(path.data())));
    }
    int setUrl(const char* url) override {
        return url ? result(callJava<bool>("setUri", "(Ljava/lang/String;)Z", url)) : kResultFailed;
    }
    int setViewRect(const engine::Rect& rect) override {
        const engine::Rect place = convertAndroidViewRect(rect);
        return result(callJava<bool>("setRect", "(FFFF)Z", place.origin.x, place.origin.y, place.size.width,
                                     place.size.height));
    }
    bool isPlaying() override { return callJava<bool>("isPlaying", "()Z"); }
    bool isPaused() override { return callJava<bool>("isPaused", "()Z"); }
    int play() override { return result(callJava<bool>("play", "()Z")); }
    int stop() override {
        callJava<bool>("stop", "()Z");
        return kResultOk;
    }
    int pause() override {
        callJava<bool>("pause", "()Z");
        return kResultOk;
    }
};

QXMoviePlayer* QXMoviePlayer::instance() {
    static QXMoviePlayer player;
    return &player;
}

int QXMoviePlayer::initialize() {
    if (!initialized_) player_ = std::make_unique<QXMoviePlayer_android>();
    initialized_ = true;
    return 1;
}

void QXMoviePlayer::statusChanged(MOVIE_STATUS status) {
    player_->statusChanged(status);
    if (listener_) listener_->statusChanged(status);
}

engine::Rect convertAndroidViewRect(const engine::Rect& rect) {
    const engine::Rect viewPort = engine::View::shared().getViewPort();
    const engine::Size design = engine::View::shared().getDesignSize();
    const float scale = std::min(viewPort.size.width / design.width, viewPort.size.height / design.height);
    const float width = rect.size.width * scale, height = rect.size.height * scale;
    return {viewPort.origin.x + rect.origin.x * scale,
            viewPort.origin.y + viewPort.size.height - (rect.origin.y * scale + height), width, height};
}

}  // namespace tamselApp::movie

using tamselApp::movie::QXMoviePlayer;

extern "C" {

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QXMoviePlayer_nativeCallbackMovieStarted(JNIEnv*,
                                                                                             jclass) {
    QXMoviePlayer::instance()->statusChanged(QXMoviePlayer::MOVIE_STARTED);
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QXMoviePlayer_nativeCallbackMovieFinished(JNIEnv*,
                                                                                              jclass) {
    QXMoviePlayer::instance()->statusChanged(QXMoviePlayer::MOVIE_FINISHED);
}
}
