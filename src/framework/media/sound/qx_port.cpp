#include "framework/media/sound/qx_port.h"

#include <algorithm>

#include "framework/media/worker/scheduler.h"

namespace tamselApp::sound {

using tamselBase::succeeded;
using tamselBase::Sound::Device;
using util::nowInMilliseconds;

QXPort::~QXPort() {
    unlock();
    unbind();
}

int QXPort::initialize() {
    if (!unbind()) return 0;
    unlock();
    playTime_ = 0;
    lastPlayNumber_ = 0;
    gain_ = 1;
    return 1;
}

int QXPort::bind(QXMedia* media) {
    if (!media) return 0;
    if (media == media_.get()) return 1;
    if (isLocked() || !unbind()) return 0;
    status_ = BOUND;
    if (!succeeded(Device::getDevice()->bind(media->getMedia(), number_))) {
        status_ = EMPTY;
        return 0;
    }
    media_ = MediaRef(media);
    return 1;
}

int QXPort::unbind() {
    if (!media_) return 1;
    if (isLocked()) return 0;
    // Ignore the result: this fails only if the port has already been unbound.
    Device::getDevice()->unbind(number_);
    media_ = {};
    status_ = EMPTY;
    return 1;
}

int QXPort::play() {
    if (!media_) return 0;
    Device* const device = Device::getDevice();
    device->setGain(number_, gain_);
    device->setLoop(number_, loop_);
    if (!succeeded(device->play(number_))) return 0;
    static std::uint64_t plays = 0;
    lastPlayNumber_ = ++plays;
    playTime_ = nowInMilliseconds();
    return 1;
}

int QXPort::stop() {
    return !media_ || succeeded(Device::getDevice()->stop(number_));
}

int QXPort::setGain(float gain) {
    gain_ = std::clamp(gain, 0.0f, 1.0f);
    return succeeded(Device::getDevice()->setGain(number_, gain_));
}

int QXPort::setLoop(bool loop) {
    loop_ = loop;
    return succeeded(Device::getDevice()->setLoop(number_, loop));
}

int QXPort::lock() {
    if (!media_) {
        unlock();
        return 0;
    }
    if (isLocked()) return 0;
    locked_ = true;
    return 1;
}

int QXPort::lockOnTime(long long milliseconds) {
    if (!lock()) return 0;
    timedLock_ = TimedLock{nowInMilliseconds(), milliseconds};
    return 1;
}

int QXPort::unlock() {
    locked_ = false;
    timedLock_.reset();
    return 1;
}

bool QXPort::isLocked() {
    updateLockStatus();
    return locked_;
}

void QXPort::updateLockStatus() {
    if (timedLock_ && timedLock_->duration >= 0 &&
        nowInMilliseconds() - timedLock_->start > timedLock_->duration)
        unlock();
}

void QXPort::notifySoundDeviceEvent(tamselBase::Sound::SoundDeviceEvent::tagDEVICE_EVENT event) {
    if (event == tamselBase::Sound::SoundDeviceEvent::DEVICE_EVENT_BEGAN) status_ = BEGAN;
    if (event == tamselBase::Sound::SoundDeviceEvent::DEVICE_EVENT_ENDED) status_ = ENDED;
}

}  // namespace tamselApp::sound
