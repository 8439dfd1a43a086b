// What lies at the bottom of the menu screens: a picture, perhaps with flickering candles on it.
#pragma once

#include <string>

#include "engine/scene/layer.h"

class ZQSSPlayer;

// Fades in over the background of the screen before, unless that had the same picture.
class BackgroundLayer : public engine::Layer {
public:
    enum BG_IMAGE { kCommon, kGacha };

    static BackgroundLayer* create(BG_IMAGE kind);
    // `effect` is an animation, or empty.
    static BackgroundLayer* create(const std::string& image, const std::string& effect);
    static BackgroundLayer* create(const std::string& image, float scale, const std::string& effect);
    static BackgroundLayer* create(const std::string& image, float scale, float fadeSeconds,
                                   const std::string& effect);

    static void addEffect(engine::Node* target, const std::string& effect);
    // For a screen with a background of its own making: the next one fades in over this.
    static void setImageName(const std::string& image, float scale = 1);

private:
    void show(const std::string& image, float scale, float fadeSeconds, const std::string& effect);
};

// Begins as the background of the screen before; from the second frame on its own picture fades in, and after
// it the candles.
class ZQBackgroundLayer : public engine::Layer {
public:
    enum kZQBackgroundType { kPlain, kCommon, kGacha };

    // Without a fade there are no candles.
    static ZQBackgroundLayer* create(kZQBackgroundType type = kCommon, float scale = 1,
                                     float fadeSeconds = 0.2f);
    // They stand still until they are played. Null without their animation.
    static ZQSSPlayer* addCandleEffect(engine::Node* target);

private:
    void runAnimation(float);
    void playEffect(engine::Node* picture);

    kZQBackgroundType type_ = kCommon;
    float imageScale_ = 1;
    float fadeSeconds_ = 0;
};
