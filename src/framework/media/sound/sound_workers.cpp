#include "framework/media/sound/sound_workers.h"

#include <cmath>

namespace tamselApp::sound::worker {

void QXSoundFadeToWorker::start(QXScheduler*) {
    if (port_) startGain_ = port_->getGain();
}

void QXSoundFadeToWorker::update(QXScheduler* scheduler, float) {
    if (!port_ || cancelled_) {
        done_ = true;
        return;
    }
    const float duration = seconds_ * 1000;
    const float passed = static_cast<float>(scheduler->getWorkTime());
    const float gain = passed < duration ? startGain_ + passed * (target_ - startGain_) / duration : target_;
    port_->setGain(gain);
    done_ = std::abs(gain - target_) < 0.00001f;
}

void QXSoundFadeToWorker::end(QXScheduler*) {
    if (port_ && unbindAtEnd_ && !cancelled_) port_->unbind();
}

void QXSoundBGMFadeToWorker::start(QXScheduler* scheduler) {
    port_ = QXSoundPlayer::instance().getPortList()->getPlayingBGMPort();
    QXSoundFadeToWorker::start(scheduler);
}

static std::uint32_t bitOf(const QXPort* port) {
    return 1u << port->getPortNo();
}

void QXSoundStreamPlayWorker::start(QXScheduler*) {
    if (parameters_.waitDone) QXSoundPlayer::instance().registerSoundEventListner(this);
    port_ = play(name_, parameters_.gain, parameters_.loop);
}

void QXSoundStreamPlayWorker::end(QXScheduler*) {
    if (port_ && parameters_.unbindAtEnd && !cancelled_) port_->unbind();
}

bool QXSoundStreamPlayWorker::isDone(QXScheduler*) {
    return cancelled_ || !port_ || !parameters_.waitDone || (endedPorts_ & bitOf(port_));
}

void QXSoundStreamPlayWorker::beganStream(QXPort* port) {
    endedPorts_ &= ~bitOf(port);
}
void QXSoundStreamPlayWorker::doneStream(QXPort* port) {
    endedPorts_ |= bitOf(port);
}

QXPort* QXSoundStreamPlayWorker::play(const std::string& name, float gain, bool loop) {
    return QXSoundPlayer::instance().playStream(name, gain, loop);
}
QXPort* QXSoundBGMPlayWorker::play(const std::string& name, float gain, bool loop) {
    return QXSoundPlayer::instance().playBGM(name, gain, loop);
}

void QXSoundPortStopWorker::update(QXScheduler* scheduler, float) {
    if (cancelled_ || scheduler->getWorkTime() < delay_) return;
    done_ = true;
    if (!port_) return;
    port_->stop();
    if (unbind_) port_->unbind();
}

}  // namespace tamselApp::sound::worker
