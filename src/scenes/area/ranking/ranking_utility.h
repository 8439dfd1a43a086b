// The small pieces that all views of a ranking repeat. The caller places what they give, with screen::add:
// each is null when its picture is missing.
#pragma once

#include <cstdint>
#include <span>

#include "app/widgets/screen.h"
#include "engine/nodes/nine_part_sprite.h"

class RankingUtility {
public:
    RankingUtility() = delete;

    // ---- Ranks. The first three have pictures of their own; the others get their number written on.
    static engine::Sprite* createPrizeIcon_Intermesh(int rank);
    static engine::Sprite* createPrizeIcon_MyMesh(int rank);
    static engine::Sprite* createPrizeIcon_Personal(int rank);
    // The background of a member's row.
    static engine::Sprite* createPrizeSled(int rank);
    // A guild's rank in a mesh, in words; "-" for none.
    static ZQLabelTTF* createMeshPrizeName(int rank, float fontSize);
    // Null for a number below 1.
    static engine::Sprite* createMedalIcon(int imageNumber, int level, bool withLevel = true);

    // ---- Names and numbers
    // A guild's name on a band.
    static engine::Node* createMyMeshLabel(const std::string& name);
    // Null for an empty name.
    static ZQLabelTTF* createDefaultMeshLabel(const std::string& defaultName, float fontSize);
    static ZQLabelTTF* createCarryScoreLabel(int points, float fontSize);
    // Places one of these two with a shadow; nothing for null.
    static void addShadowed(engine::Node* parent, ZQLabelTTF* label, float maxWidth,
                            const screen::Placement& placement);
    static engine::Node* createNumberLabel(int number);
    // "-" for a number below 1.
    static engine::Node* createNaturalNumberLabel(int number);
    // To a time in seconds since the epoch.
    static engine::Node* createCoutdownTimer(std::int64_t resetTime);

    // ---- Frames
    // A picture of the size `whole`, of which only the `middle` grows.
    struct Stretchable {
        const char* picture;
        engine::Size whole;
        engine::Rect middle;
    };
    static engine::NinePartSprite* createStretched(const Stretchable& picture, const engine::Size& size);
    // Stands on the middle of its lower edge.
    static engine::Node* createBGWindow(const engine::Size& size);
    // The button of the open window and that of the closed one, which shows first.
    static engine::Menu* createWindowButton(engine::MenuItem::Handler whenOpen,
                                            engine::MenuItem::Handler whenClosed);
    // Of each child; a button works while it shows. False for null.
    static bool toggleVisible(engine::Node* node);

private:
    static engine::Sprite* createPrizeIcon(std::span<const char* const> pictures, int rank,
                                           const engine::Point& numberAt, float numberScale);
};
