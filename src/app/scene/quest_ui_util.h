// What the quest and room screens share: backgrounds that follow the time of day in Thailand, and the badge
// with a room's watchword.
#pragma once

#include <string>

#include "engine/nodes/sprite.h"

class QuestUIUtil {
public:
    enum BG_TYPE { kCommon = 0, kSingleNormal = 1, kSingleSpecial = 2, kMultiplayer = 3, kBattle = 4 };
    enum BG_TIME { kDawn, kDay, kDusk, kNight };

    QuestUIUtil() = delete;

    // By the device's clock.
    static BG_TIME getCurrentBGTime();
    static BG_TYPE getCurrentTimeBGType();
    static const char* getBGName(BG_TYPE type, bool blurred);

    // A node with the picture, centred in the window.
    static engine::Node* createBGLayer(BG_TYPE type, bool blurred = false);
    // The one of this hour, by the server's clock.
    static engine::Node* createStageBGLayer(bool blurred = false);

    // Null for a word of under four bytes.
    static engine::Sprite* createWatchWordView(const std::string& word);
    // That view at the window's right edge, so many of its own heights below the top.
    static void addWatchWordView(engine::Node* parent, const std::string& word, float heightsFromTop,
                                 int z = 0);
};
