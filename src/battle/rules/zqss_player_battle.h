// The animation player of the units. A player renews its parts while it plays, so this one tints them again
// in every frame.
#pragma once

#include <string>

#include "app/widgets/zqss_player.h"

class BattleUnitData;

class ZQSSPlayerBattle : public ZQSSPlayer {
public:
    static ZQSSPlayerBattle* create();
    // Null when there is no such animation.
    static ZQSSPlayerBattle* create(const std::string& file, const char* imagePath, int loops);
    static ZQSSPlayerBattle* create(const std::string& file, const Replacements& replacements,
                                    const char* imagePath, int loops);
    ZQSSPlayerBattle();
    ~ZQSSPlayerBattle() override;
    bool init() override;

    void setColor(const engine::Color& color) override;
    void update(float seconds) override;

    // The unit whose death this animation shows. It is counted until the frame in which it disappears.
    void setDyingUnit(BattleUnitData* unit);
    void removeDyingUnit();

private:
    void tintParts();

    engine::Ref<BattleUnitData> dyingUnit_;
};

// Stands in the place of the usual delegate, and adds the command "chara_dead_disappear".
class ZQSSPlayerBattleDelegate : public ZQSSPlayerDelegate {
public:
    static ZQSSPlayerBattleDelegate* sGetInstance();
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
};
