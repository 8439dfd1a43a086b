#include <cmath>

#include "framework/media/picture/particles.h"
#include "stage/page.h"

namespace stage {
namespace {

using namespace engine;

// Sparks in the night: they fly by themselves until a finger leads them.
class SparksPage : public Page {
    void build() override {
        if (Sprite* const night = Sprite::create("stage_night.png")) add(night, kMiddle, kSky.getMidY());
        add(text(say({"Draw in the sky with your finger.", "ใช้นิ้ววาดบนท้องฟ้า"}), 15, kSoftInk), kMiddle, 30);
        sparks_ = tamselBase::QVParticleSystem::create("stage_sparks.plist");
        if (!sparks_) return;
        add(sparks_, kMiddle, kSky.getMidY());
        setTouchMode(TouchMode::OneByOne);
        setTouchEnabled(true);
        scheduleUpdate();
    }

    void update(float seconds) override {
        if (led_) return;
        constexpr float kPace = 1.3f;  // radians a second
        time_ += seconds * kPace;
        const Point way{80 * std::sin(time_), 70 * std::sin(2 * time_) + 10};
        // Back from where the finger left it, not at a jump.
        const Point here = sparks_->getPosition(), there = Point{kMiddle, kSky.getMidY()} + way;
        sparks_->setPosition(here + (there - here) * std::min(1.0f, seconds * 4));
    }

    bool touchBegan(Touch* touch, Event*) override {
        const Point place = convertToNodeSpace(touch->getLocation());
        if (!kSky.containsPoint(place)) return false;
        led_ = true;
        sparks_->setPosition(place);
        return true;
    }
    void touchMoved(Touch* touch, Event*) override {
        const Point place = convertToNodeSpace(touch->getLocation());
        sparks_->setPosition(std::clamp(place.x, kSky.getMinX(), kSky.getMaxX()),
                             std::clamp(place.y, kSky.getMinY(), kSky.getMaxY()));
    }
    void touchEnded(Touch*, Event*) override { led_ = false; }
    void touchCancelled(Touch*, Event*) override { led_ = false; }

    const Rect kSky{16, 56, 264, 340};
    tamselBase::QVParticleSystem* sparks_ = nullptr;
    float time_ = 0;
    bool led_ = false;
};

const PageEntry entry{130, {"Sparks", "ประกายไฟ"}, makePage<SparksPage>};

}  // namespace
}  // namespace stage
