// The 16 ports of the sound player and the choice among them: effects on 1 to 12, streams on 13 and 14, music
// on 15 and 16 in turn.
// Offered by the library; this game does not call it.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>

#include "framework/media/sound/qx_port.h"

namespace tamselApp::sound {

class QXPortList {
public:
    QXPortList();
    // Every port as new.
    int initialize();

    // Locked ones, too.
    void unbindAllPort() { unbind(all()); }
    void unbindAllBufferPort() { unbind(buffered()); }
    void unbindAllStreamPort() { unbind(streams()); }
    void unbindAllBGMPort() { unbind(music()); }

    void stopAllPort() { stop(all()); }
    void stopAllBufferPort() { stop(buffered()); }
    void stopAllStreamPort() { stop(streams()); }
    void stopAllBGMPort() { stop(music()); }

    // Null for a number that none has.
    QXPort* getPort(unsigned number) const;

    // An empty port, else the one that was played longest ago; null when all are locked.
    QXPort* findBufferedUnlockedPort() { return findUnlocked(buffered()); }
    QXPort* findStreamUnlockedPort() { return findUnlocked(streams()); }
    // The one with this sound that was played longest ago, locked or not.
    QXPort* findBufferedPortByFileName(const std::string& name) { return findByName(buffered(), name); }
    QXPort* findStreamPortByFileName(const std::string& name) { return findByName(streams(), name); }

    // Current is the one that was played last, 16 at the start.
    void getBGMPort(QXPort** current, QXPort** other) const;
    QXPort* getPlayingBGMPort() const;

private:
    using Ports = std::span<const std::unique_ptr<QXPort>>;

    Ports all() const { return ports_; }
    Ports buffered() const { return all().first(12); }
    Ports streams() const { return all().subspan(12, 2); }
    Ports music() const { return all().last(2); }

    static void unbind(Ports ports);
    static void stop(Ports ports);
    static QXPort* findUnlocked(Ports ports);
    static QXPort* findByName(Ports ports, const std::string& name);

    std::array<std::unique_ptr<QXPort>, 16> ports_;  // number 1 first
};

}  // namespace tamselApp::sound
