#include "client/second_http/zj_communication_layer.h"

#include "client/second_http/zj_http_agent.h"

namespace {

constexpr unsigned char kVeilOpacity = 128;
constexpr int kTouchPriority = -500;

}  // namespace

void ZJCommunicationLayer::overwrapLayer(engine::Node* parent, int tag, int z) {
    if (!parent) return;
    auto* const layer =
        engine::createWith<ZJCommunicationLayer>([](ZJCommunicationLayer& fresh) { return fresh.init(); });
    if (!layer) return;
    ZJHttpAgent::getInstance()->setCommunicationLayer(layer);
    parent->addChild(layer, z, tag);
}

void ZJCommunicationLayer::unoverwrapLayer(engine::Node* parent, int tag) {
    ZJCommunicationLayer* const layer = getInstance(parent, tag);
    if (!layer) return;
    ZJHttpAgent::getInstance()->unsetCommunicationLayer(layer);
    layer->removeFromParent();
}

ZJCommunicationLayer* ZJCommunicationLayer::getInstance(engine::Node* parent, int tag) {
    return parent ? parent->getChildByTag<ZJCommunicationLayer>(tag) : nullptr;
}

// Unregisters the layer, because it may be destroyed with its screen, without a call to unoverwrapLayer.
ZJCommunicationLayer::~ZJCommunicationLayer() {
    ZJHttpAgent::getInstance()->unsetCommunicationLayer(this);
}

bool ZJCommunicationLayer::init() {
    if (!ColorLayer::init()) return false;
    setOpacity(kVeilOpacity);
    setTouchPriority(kTouchPriority);
    addCommunicatingPopup();
    return true;
}

bool ZJCommunicationLayer::showCommunicatingPopup(float delay) {
    unschedule(&ZJCommunicationLayer::exposeCommunicatingPopup);
    if (delay > 0) scheduleOnce(&ZJCommunicationLayer::exposeCommunicatingPopup, delay);
    communicating_ = true;
    return true;
}

void ZJCommunicationLayer::closeCommunicatingPopup(bool) {
    unschedule(&ZJCommunicationLayer::exposeCommunicatingPopup);
    communicating_ = false;
}

void ZJCommunicationLayer::showCommunicationErrorPopup(int, Closing closing) {
    closeCommunicationError_ = std::move(closing);
}

void ZJCommunicationLayer::showResponseErrorPopup(int, int, const std::string&, const std::string&,
                                                  Closing closing) {
    closeResponseError_ = std::move(closing);
}

void ZJCommunicationLayer::showResultPopup(int, const std::string&, const std::string&, Closing closing) {
    closeResult_ = std::move(closing);
}
