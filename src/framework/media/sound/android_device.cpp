#include "framework/media/sound/android_device.h"

#include <string>

#include "framework/core/platform/android_platform.h"
#include "framework/media/sound/media.h"
#include "framework/media/sound/sound_preloader.h"

namespace tamselBase::Sound::android {

namespace {

bool isPort(int port) {
    return port >= 0 && port < Device::kPortCount;
}

// Returns the source that the phone plays: a file, a section of a file, or PCM blocks decoded by the
// framework.
phone::audio::Source sourceOf(Media& media) {
    SoundStream* const stream = media.getCurrentStream();
    void* answer = nullptr;
    if (stream && stream->queryInterface(IO::QVIID_QID_AndrodPathFromStream, &answer) >= 0) {
        const std::string path = static_cast<const char*>(answer);
        if (path.starts_with('/')) {
            stream->unload();
            return SoundPreloader::instance().source(path);
        }
    }
    if (stream && stream->queryInterface(IO::QVIID_QID_AndrodFileDescrFromStream, &answer) >= 0) {
        const auto& file = *static_cast<const qv_android_descriptor_t*>(answer);
        return phone::audio::DescriptorSource{file.descriptor, file.start, file.length};
    }
    return phone::audio::PcmSource{media.getAudioChannels(), static_cast<int>(media.getAudioSampleRate())};
}

}  // namespace

Device_Android::Device_Android() {
    for (int port = 0; port < kPortCount; ++port) playbacks_[port] = std::make_unique<Playback>(port);
}

Device_Android::~Device_Android() = default;

int Device_Android::initializeInternal() {
    if (!phone::audio::output()) return 0;
    helper_.find("QVJNIHelper", {{"getAudioMasterVolume", "()F"},
                                 {"getAudioOutputDevice", "()I"},
                                 {"isAudioSilentMode", "()Z"},
                                 {"isSoundStateRecieverMapped", "()Z"}});
    if (helper_.call<bool>("isSoundStateRecieverMapped") && helper_.call<bool>("isAudioSilentMode"))
        setSilent(true);
    return 1;
}

int Device_Android::terminateInternal() {
    for (const auto& playback : playbacks_) playback->dispose();
    return 1;
}

int Device_Android::getDeviceInfoInternal(tagSoundDeviceInfoStruct* info) {
    info->outputDevice = helper_.call<jint>("getAudioOutputDevice");
    info->masterVolume = helper_.call<jfloat>("getAudioMasterVolume");
    return kResultOk;
}

Playback* Device_Android::readyPlayback(int port) const {
    Playback* const playback = isPort(port) ? playbacks_[port].get() : nullptr;
    return playback && playback->isReady() ? playback : nullptr;
}

int Device_Android::bind(Media* media, int port) {
    if (!media || !isPort(port) || readyPlayback(port)) return kResultFailed;
    Playback& playback = *playbacks_[port];
    const bool sendsEvents = media->getStreamType() & SOUND_STREAM_STREAMED;
    playback.setEventListener(sendsEvents ? pb_callback : nullptr, this);
    if (!playback.init(media, sourceOf(*media))) return kResultFailed;
    const std::lock_guard lock(mutex_);
    if (silent_) playback.enterSilentMode();
    return kResultOk;
}

int Device_Android::unbind(int port) {
    Playback* const playback = readyPlayback(port);
    if (!playback) return kResultFailed;
    playback->stop();
    playback->dispose();
    return kResultOk;
}

int Device_Android::stop(int port) {
    Playback* const playback = readyPlayback(port);
    if (!playback) return kResultFailed;
    playback->stop();
    return kResultOk;
}

int Device_Android::play(int port) {
    Playback* const playback = readyPlayback(port);
    if (!playback) return kResultFailed;
    if (!playback->isPlaying()) playback->play();
    return kResultOk;
}

int Device_Android::setGain(int port, float gain) {
    Playback* const playback = readyPlayback(port);
    if (!playback) return kResultFailed;
    playback->setGain(gain);
    return kResultOk;
}

int Device_Android::setLoop(int port, bool loop) {
    Playback* const playback = readyPlayback(port);
    if (!playback) return kResultFailed;
    playback->setLoop(loop);
    return kResultOk;
}

int Device_Android::getPortStatus(int port) {
    const Playback* const playback = readyPlayback(port);
    if (!playback) return kResultFailed;
    return playback->isPlaying() ? PORT_STATUS_PLAYING : PORT_STATUS_IDLE;
}

int Device_Android::suspend(int) {
    const std::lock_guard lock(mutex_);
    for (const auto& playback : playbacks_) playback->mute(true);
    return 1;
}

int Device_Android::resume(int) {
    const std::lock_guard lock(mutex_);
    for (const auto& playback : playbacks_) playback->mute(false);
    return 1;
}

int Device_Android::setSilent(bool silent) {
    const std::lock_guard lock(mutex_);
    silent_ = silent;
    for (const auto& playback : playbacks_)
        silent ? playback->enterSilentMode() : playback->leaveSilentMode();
    return kResultOk;
}

void Device_Android::sendDeviceEvent(SoundDeviceEvent::tagDEVICE_EVENT event,
                                     const SoundDeviceEvent::DeviceEventArg* argument) {
    if (DeviceEventListener* const receiver = listener) receiver->soundDeviceEvent(event, argument);
}

void Device_Android::pb_callback(void* context, Playback* playback, SoundDeviceEvent::tagDEVICE_EVENT event) {
    const SoundDeviceEvent::DeviceEventArg argument{event, playback->getPlaybackId()};
    static_cast<Device_Android*>(context)->sendDeviceEvent(event, &argument);
}

}  // namespace tamselBase::Sound::android
