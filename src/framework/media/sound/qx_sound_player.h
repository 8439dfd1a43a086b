// Plays sounds by file name: effects, streams and music, each on ports of their own. Picks the port, keeps
// loaded effects and tells listeners when a stream began or ended.
//
//     QXSoundPlayer& player = QXSoundPlayer::instance();
//     player.getPreloadBufferCache()->add("se01_gamestart.ogg");
//     player.playBuffer("se01_gamestart.ogg", 1.0f, false, true);
//     player.playBGM("bgm01.ogg", 0.8f, true);
//
// GL thread. Takes the device's events over from whoever got them before.
// Offered by the library; this game does not call it.
#pragma once

#include <string>

#include "framework/media/sound/device.h"
#include "framework/media/sound/qx_media_cache.h"
#include "framework/media/sound/qx_port_list.h"
#include "framework/media/sound/sound_listeners.h"

namespace tamselApp::sound {

class QXSoundPlayer : public tamselBase::Sound::SoundDeviceEventDelegate<QXSoundPlayer> {
public:
    static QXSoundPlayer& instance();

    // The port that plays; null when the file can't be played or no port is free. With reuse, a port that
    // holds the effect already starts it again.
    QXPort* playBuffer(const std::string& name, float gain, bool loop, bool reuse);
    QXPort* playStream(const std::string& name, float gain, bool loop);
    // Ends the music before, unless the new one can't be played; the same music starts again.
    QXPort* playBGM(const std::string& name, float gain, bool loop);

    void stopBufferPlay() { ports_.stopAllBufferPort(); }
    void stopStreamPlay() { ports_.stopAllStreamPort(); }
    void stopAllSound() { ports_.stopAllPort(); }
    // The port of the music played last, whether it holds any or not.
    QXPort* stopBGM();

    // May be without a reference yet: take one.
    QXMedia* getBufferMedia(const std::string& name);
    QXMedia* getStreamMedia(const std::string& name) { return QXMedia::createStreamMedia(name); }

    int clearPreloadBufferCache() { return preloaded_.clear(); }
    int clearPlayBufferCache() { return played_.clear(); }
    QXMediaCache* getPreloadBufferCache() { return &preloaded_; }
    QXMediaCache* getPlayBufferCache() { return &played_; }
    QXPortList* getPortList() { return &ports_; }

    // Keeps every effect loaded that is played from now on.
    void enablePlayBufferCache() { cachesPlayedEffects_ = true; }
    void disablePlayBufferCache(bool clear);
    bool isEnablePlayBufferCache() const { return cachesPlayedEffects_; }

    void registerSoundEventListner(IQXSoundEventListener* listener) { listeners_.add(listener); }
    void unregisterSoundEventListner(IQXSoundEventListener* listener) { listeners_.remove(listener); }

    void soundDeviceEvent(tamselBase::Sound::SoundDeviceEvent::tagDEVICE_EVENT event,
                          const tamselBase::Sound::SoundDeviceEvent::DeviceEventArg* argument) override;

private:
    QXSoundPlayer();
    ~QXSoundPlayer() override;

    SoundListeners listeners_;
    QXMediaCache played_;
    QXMediaCache preloaded_;
    bool cachesPlayedEffects_ = false;
    QXPortList ports_;
};

}  // namespace tamselApp::sound
