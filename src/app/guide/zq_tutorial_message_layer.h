// The guide and his balloon: he says the queued messages one after another, each on a tap. The layer never
// claims a touch. Its owner places it, and hides or removes it when all is said.
//
//     speech->setListener(this);
//     speech->say({{921, 922}, {923, 924}});
#pragma once

#include <string>
#include <vector>

#include "engine/scene/layer.h"

class ZQLabelTTF;
class ZQTutorialMessageLayer;

// One message: the UI texts of a run of ids, joined.
struct Speech {
    int first, last = first;
    std::string text() const;
};

class ZQTutorialMessageEventListener {
public:
    virtual ~ZQTutorialMessageEventListener() = default;
    // That message begins to appear; it has appeared; a tap came after the last one (told once).
    virtual void callbackEventChangeIndexStart(ZQTutorialMessageLayer* layer, int index) {}
    virtual void callbackEventChangeIndex(ZQTutorialMessageLayer* layer, int index) {}
    virtual void callbackMessageCompleted(ZQTutorialMessageLayer* layer) = 0;
};

class ZQTutorialMessageLayer : public engine::Layer {
public:
    static constexpr int kTouchPriority = -512;

    static ZQTutorialMessageLayer* create();
    bool init() override;

    // Not owned; may be null.
    void setListener(ZQTutorialMessageEventListener* listener) { listener_ = listener; }
    // Queues a message.
    void setMessage(std::string text) { messages_.push_back(std::move(text)); }
    void startMessage();
    // Both in one.
    void say(const std::vector<Speech>& speeches);

    // Taps are ignored for that long after a message has begun, and after a tap that counted.
    void setWaitTime(float seconds) { waitTime_ = seconds; }
    void startWaitProcess();

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;

private:
    void writeIntoBalloon(const std::string& text);
    void endMessage();
    void waitCallbackFunc(float) { waiting_ = false; }

    std::vector<std::string> messages_;
    ZQTutorialMessageEventListener* listener_ = nullptr;
    engine::Node *window_ = nullptr, *balloon_ = nullptr;  // the window is a child; it holds the other two
    ZQLabelTTF* label_ = nullptr;
    int index_ = 0;
    float waitTime_ = 0.8f;
    bool completed_ = false, animating_ = false, waiting_ = false;
};
