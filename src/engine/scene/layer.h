// A window-sized node that takes touches and the back key, and its flat-coloured kind. Screens, dialogs and
// lists are layers. Their position is their lower-left corner; scale and rotation turn about the middle.
#pragma once

#include "engine/scene/blended.h"
#include "engine/scene/node.h"
#include "engine/scene/touch.h"

namespace engine {

enum class TouchMode {
    AllAtOnce = 0,  // sets of touches
    OneByOne = 1,   // the receiver says whether it claims one; swallows what it claims
};

class Layer : public Node {
public:
    static Layer* create();
    Layer();
    ~Layer() override;
    bool init() override;

    // Never given twice, as addresses are: who remembers a layer without keeping it remembers this.
    using Serial = std::uint64_t;
    Serial getSerial() const { return serial_; }
    // Null once that layer is dying or gone.
    static Layer* withSerial(Serial serial);

    // Readable and settable at any time, also before the stage and inside a dispatch.
    virtual bool isTouchEnabled() const { return touchEnabled_; }
    virtual void setTouchEnabled(bool enabled);
    virtual void setTouchMode(TouchMode mode);
    int getTouchPriority() const { return touchPriority_; }
    virtual void setTouchPriority(int priority);
    // Called when the layer's touches start; overrides register with the dispatcher in their own way.
    virtual void registerWithTouchDispatcher();

    // One by one. `touchBegan` answers whether it claims the touch.
    virtual bool touchBegan(Touch* touch, Event* event) { return false; }
    virtual void touchMoved(Touch* touch, Event* event) {}
    virtual void touchEnded(Touch* touch, Event* event) {}
    virtual void touchCancelled(Touch* touch, Event* event) {}
    // All at once.
    virtual void touchesBegan(const TouchSet& touches, Event* event) {}
    virtual void touchesMoved(const TouchSet& touches, Event* event) {}
    virtual void touchesEnded(const TouchSet& touches, Event* event) {}
    virtual void touchesCancelled(const TouchSet& touches, Event* event) {}

    virtual bool isKeypadEnabled() const { return keypadEnabled_; }
    virtual void setKeypadEnabled(bool enabled);
    virtual void keyBackClicked() {}

    void enter() override;
    void exit() override;
    void cleanUp() override;

private:
    friend class TouchDispatcher;
    void registerTouches();

    const Serial serial_;
    bool touchEnabled_ = false, keypadEnabled_ = false;
    bool usesAutomaticRegistration_ = false;  // by its flag, not by a registration made by hand
    bool isRegistering_ = false;              // at this moment, because of the flag
    TouchMode touchMode_ = TouchMode::AllAtOnce;
    int touchPriority_ = 0;
};

// One colour over its whole content size. Draws nothing at opacity 0; takes no touches until told to.
class ColorLayer : public Layer, public Tinted, public Blended {
public:
    static ColorLayer* create();  // transparent, window-sized
    static ColorLayer* create(const ColorA& color);
    static ColorLayer* create(const ColorA& color, float width, float height);
    bool init() override;
    virtual bool initWithColor(const ColorA& color, float width, float height);

    unsigned char getOpacity() override { return color_.a; }
    void setOpacity(unsigned char opacity) override { color_.a = opacity; }
    Color getColor() override { return {color_.r, color_.g, color_.b}; }
    void setColor(const Color& color) override { color_ = {color.r, color.g, color.b, color_.a}; }
    BlendFunction getBlendFunction() override { return blend_; }
    void setBlendFunction(BlendFunction blend) override { blend_ = blend; }
    void draw() override;

private:
    ColorA color_{0, 0, 0, 0};
    BlendFunction blend_;
};

}  // namespace engine
