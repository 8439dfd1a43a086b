// Darkens the window to half, and leaves bright holes over what the player is to look at. A hole cuts
// nothing: it doubles what lies under it, which gives the darkened picture its brightness back.
//
//     ZQTutorialUIComponentUtility::showSpotlightWithFrame(layer, {middle, size}, true, color);
#pragma once

#include <map>
#include <string>

#include "engine/scene/layer.h"

namespace ZQTutorialUIComponentDef {

// A spotlight shrinks onto its place.
inline constexpr float DURATION_SPOTLIGHT_ANIME = 0.15f;
inline constexpr float SCALE_SPOTLIGHT_START = 5, SCALE_SPOTLIGHT_END = 1;

inline constexpr float LENGTH_SPOTLGIHT_FRAME = 5;  // thickness of a rectangle's frame
inline constexpr float OPACITY_FRAME = 1;
inline constexpr engine::ColorF COLOR_SPOTLIGHT_FRAME{1, 1, 0.57f, OPACITY_FRAME};

inline constexpr const char* FILENAME_SPOTLIGHT_RADIUS_30 = "spotlight_circle_r30.png";
inline constexpr const char* FILENAME_SPOTLIGHT_RADIUS_50 = "spotlight_circle_r50.png";
inline constexpr const char* FILENAME_SPOTLIGHT_RADIUS_75 = "spotlight_circle_r75.png";
inline constexpr const char* FILENAME_UI_ARROW = "ui_anime_tutorial_hand01.ssba";
inline constexpr const char* FILENAME_HAMON = "system_common_tap_anime.ssba";  // the ripple of a tap

}  // namespace ZQTutorialUIComponentDef

// The dark mask, and the holes above it.
class ClipLayer : public engine::Layer {
public:
    static ClipLayer* create();
    void addMaskLayer(engine::ColorLayer* mask);
    void addClipNode(engine::Node* hole);
};

class SpotlightLayer : public engine::Layer {
public:
    struct ClipNodePair {
        engine::Ref<engine::Node> hole, frame;  // either may be null
    };

    // Dark all over.
    static SpotlightLayer* create();

    // Gives the pair's id, which is never given again. Within `duration` both go from their scale times the
    // first factor to their scale times the second.
    int addClipNode(engine::Node* hole, engine::Node* frame, float duration = 0, float startFactor = 0,
                    float endFactor = 0);
    // Null for an unknown id.
    const ClipNodePair* findClipNode(int id) const;
    // Scales them in the same way while they move to the point. Does nothing without a duration.
    void focusClipNode(const ClipNodePair& pair, float duration, const engine::Point& point,
                       float startFactor, float endFactor);
    void removeClipNode(int id);

private:
    void initializeNode();

    ClipLayer* clip_ = nullptr;  // a child
    std::map<int, ClipNodePair> pairs_;
    int nextId_ = 0;
};

// The shapes of spotlights. Each gives the id that the layer knows it by.
class ZQTutorialUIComponentUtility {
public:
    static int showSpotlight(SpotlightLayer* layer, const engine::Point& centre, float radius, float scaleX,
                             float scaleY, bool animate);
    // In a ring, whose picture is drawn for that radius or for `frameRadius`.
    static int showSpotlightWithFrame(SpotlightLayer* layer, const engine::Point& centre, float radius,
                                      float scaleX, float scaleY, bool animate, const std::string& frameFile);
    static int showSpotlightWithFrame(SpotlightLayer* layer, const engine::Point& centre, float radius,
                                      float scaleX, float scaleY, bool animate, const std::string& frameFile,
                                      float frameRadius);
    // The rectangle's origin is the MIDDLE of the hole.
    static int showSpotlightWithFrame(SpotlightLayer* layer, const engine::Rect& rect, bool animate,
                                      const engine::ColorF& color);
};
