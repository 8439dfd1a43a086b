// The animation player of the units. A player renews its parts while it plays, so this one tints them again
// in every frame.
#pragma once

#include <string>

#include "app/widgets/zqss_player.h"

class ZQSSPlayerBattle : public ZQSSPlayer {
public:
    static ZQSSPlayerBattle* create();
    // Null when there is no such animation.
    static ZQSSPlayerBattle* create(const std::string& file, const char* imagePath, int loops);
    static ZQSSPlayerBattle* create(const std::string& file, const Replacements& replacements,
                                    const char* imagePath, int loops);
};
