#include <cmath>

#include "engine/nodes/clip.h"
#include "framework/media/picture/particles.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

// Sparks in a night sky. They follow the player's finger, and fly on their own while he isn't touching the
// sky.
class SparksPage : public Page {
    void build() override {
        add(text(translate({"Draw in the sky with your finger.", "ใช้นิ้ววาดบนท้องฟ้า"}), 15, kSoftInk), kMiddle,
            30);
        sky_ = add(Clip::create(kSky), (kWidth - kSky.width) / 2, 56);
        if (Sprite* const night = Sprite::create("stage_night.png")) {
            night->setPosition(kMiddleOfSky);
            sky_->addChild(night);
        }
        sparks_ = tamselBase::QVParticleSystem::create("stage_sparks.plist");
        if (!sparks_) return;
        sparks_->setPosition(kMiddleOfSky);
        sky_->addChild(sparks_);
        setTouchMode(TouchMode::OneByOne);
        setTouchEnabled(true);
        scheduleUpdate();
    }

    void update(float seconds) override {
        if (isFollowingFinger_) return;
        constexpr float kPace = 1.3f;  // radians per second
        time_ += seconds * kPace;
        const Point way{80 * std::sin(time_), 70 * std::sin(2 * time_) + 10};
        // Glide back from the finger's last position instead of jumping.
        const Point here = sparks_->getPosition(), there = kMiddleOfSky + way;
        sparks_->setPosition(here + (there - here) * std::min(1.0f, seconds * 4));
    }

    bool touchBegan(Touch* touch, Event*) override {
        isFollowingFinger_ = Rect({}, kSky).containsPoint(sky_->convertToNodeSpace(touch->getLocation()));
        if (isFollowingFinger_) followFinger(touch);
        return isFollowingFinger_;
    }
    void touchMoved(Touch* touch, Event*) override { followFinger(touch); }
    void touchEnded(Touch*, Event*) override { isFollowingFinger_ = false; }
    void touchCancelled(Touch*, Event*) override { isFollowingFinger_ = false; }

    void followFinger(const Touch* touch) {
        constexpr float kEdge = 10;  // keeps the glow away from the rounded corners
        const Point place = sky_->convertToNodeSpace(touch->getLocation());
        sparks_->setPosition(std::clamp(place.x, kEdge, kSky.width - kEdge),
                             std::clamp(place.y, kEdge, kSky.height - kEdge));
    }

    const Size kSky{264, 340};
    const Point kMiddleOfSky{kSky.width / 2, kSky.height / 2};
    Clip* sky_ = nullptr;
    tamselBase::QVParticleSystem* sparks_ = nullptr;
    float time_ = 0;
    bool isFollowingFinger_ = false;
};

const PageEntry entry{130, {"Sparks", "ประกายไฟ"}, makePage<SparksPage>};

}  // namespace
}  // namespace stage
