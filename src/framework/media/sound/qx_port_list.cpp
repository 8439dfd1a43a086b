#include "framework/media/sound/qx_port_list.h"

namespace tamselApp::sound {

QXPortList::QXPortList() {
    for (int i = 0; i < static_cast<int>(ports_.size()); ++i) ports_[i] = std::make_unique<QXPort>(i + 1);
}

int QXPortList::initialize() {
    unbindAllPort();
    for (const auto& port : ports_) port->initialize();
    return 1;
}

QXPort* QXPortList::getPort(unsigned number) const {
    return number >= 1 && number <= ports_.size() ? ports_[number - 1].get() : nullptr;
}

void QXPortList::getBGMPort(QXPort** current, QXPort** other) const {
    QXPort* const first = music()[0].get();
    QXPort* const second = music()[1].get();
    const bool isFirst = first->lastPlayNumber() > second->lastPlayNumber();
    *current = isFirst ? first : second;
    *other = isFirst ? second : first;
}

QXPort* QXPortList::getPlayingBGMPort() const {
    QXPort *current, *other;
    getBGMPort(&current, &other);
    return current;
}

void QXPortList::unbind(Ports ports) {
    for (const auto& port : ports) {
        port->unlock();
        port->unbind();
    }
}

void QXPortList::stop(Ports ports) {
    for (const auto& port : ports) port->stop();
}

QXPort* QXPortList::findUnlocked(Ports ports) {
    QXPort* oldest = nullptr;
    for (const auto& port : ports) {
        if (!port->getBindMedia()) return port.get();
        if (!port->isLocked() && (!oldest || port->lastPlayNumber() < oldest->lastPlayNumber()))
            oldest = port.get();
    }
    return oldest;
}

QXPort* QXPortList::findByName(Ports ports, const std::string& name) {
    QXPort* oldest = nullptr;
    for (const auto& port : ports) {
        port->updateLockStatus();
        if (port->hasSound(name) && (!oldest || port->lastPlayNumber() < oldest->lastPlayNumber()))
            oldest = port.get();
    }
    return oldest;
}

}  // namespace tamselApp::sound
