// The animation player for units. Its parts are replaced during playback, so they have to be tinted again in
// every frame.
#pragma once

#include <string>

#include "app/widgets/zqss_player.h"

class BattleUnitData;

class ZQSSPlayerBattle : public ZQSSPlayer {
public:
    static ZQSSPlayerBattle* create();
    // Returns null if the animation doesn't exist.
    static ZQSSPlayerBattle* create(const std::string& file, const char* imagePath, int loops);
    static ZQSSPlayerBattle* create(const std::string& file, const Replacements& replacements,
                                    const char* imagePath, int loops);
    ZQSSPlayerBattle();
    ~ZQSSPlayerBattle() override;
    bool init() override;

    void setColor(const engine::Color& color) override;
    void update(float seconds) override;

    // Sets the unit that dies in this animation. The unit is retained until the animation removes it.
    void setDyingUnit(BattleUnitData* unit);
    void removeDyingUnit();

private:
    void tintParts();

    engine::Ref<BattleUnitData> dyingUnit_;
};

// The delegate for unit animations. Also handles the command "chara_dead_disappear", which removes the dying
// unit.
class ZQSSPlayerBattleDelegate : public ZQSSPlayerDelegate {
public:
    static ZQSSPlayerBattleDelegate* sGetInstance();
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
};
