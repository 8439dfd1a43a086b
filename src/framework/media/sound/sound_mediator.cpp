#include "framework/media/sound/sound_mediator.h"

#include "framework/media/sound/sound_workers.h"

namespace tamselApp::sound {

using util::QXScheduler;
using worker::QXSoundBGMFadeToWorker;
using worker::QXSoundBGMPlayWorker;

namespace {

void cancel(QXScheduler* running) {
    if (running) running->cancel();
}

}  // namespace

QXSoundMediator& QXSoundMediator::instance() {
    static QXSoundMediator mediator;
    return mediator;
}

QXScheduler* QXSoundMediator::fadeOutBGM(float targetGain, float seconds, bool unbindAtEnd) {
    cancel(fade_);
    return fade_ = QXScheduler::start(new QXSoundBGMFadeToWorker(targetGain, seconds, unbindAtEnd), this,
                                      "fadeOut", nullptr);
}

QXScheduler* QXSoundMediator::fadeInBGM(const std::string& name, float targetGain, float seconds,
                                        bool unbindAtEnd) {
    if (!QXSoundPlayer::instance().playBGM(name, 0, true)) return nullptr;
    cancel(fade_);
    return fade_ = QXScheduler::start(new QXSoundBGMFadeToWorker(targetGain, seconds, unbindAtEnd), this,
                                      "fadeIn", nullptr);
}

QXScheduler* QXSoundMediator::sequentialPlayBGM(const std::string& first, float firstGain,
                                                const std::string& second, float secondGain) {
    cancel(sequence_);
    return sequence_ = QXScheduler::start({QXSoundBGMPlayWorker::createDoneWaitWorker(first, firstGain, true),
                                           QXSoundBGMPlayWorker::createLoopPlayWorker(second, secondGain)},
                                          this, "sequentialPlayBGM", nullptr);
}

void QXSoundMediator::endedScheduler(QXScheduler* scheduler) {
    if (scheduler == sequence_) sequence_ = nullptr;
    if (scheduler == fade_) fade_ = nullptr;
}

}  // namespace tamselApp::sound
