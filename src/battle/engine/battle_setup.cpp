#include "battle/engine/battle_setup.h"

#include "app/sound/sound_manager.h"
#include "app/sound/sound_media.h"
#include "battle/rules/battle_result_data.h"
#include "battle/rules/battle_unit_data.h"
#include "engine/draw/texture.h"
#include "framework/media/spritestudio/data_handle.h"

namespace Battle {

namespace {

std::string playingMusic() {
    SoundMedia* const music = SoundManager::getBgmSound();
    return music->isStreamPlaying() ? music->getFileName() : "";
}

}  // namespace

bool openBattle() {
    engine::TextureCache::shared().removeAllTextures();
    SSDataHandleCacheManager::instance()->enableAutoCache();
    const bool isNew = !BattleResultData::sInstance;
    if (isNew) BattleResultData::sCreateInstance();
    startData().mActionSequence = 0;
    if (isNew && !startData().mIsResuming) BattleUnitData::sPrevBgmName = playingMusic();
    return isNew;
}

void resetPieces(bool isNewBattle) {
    BattleUnitData::sNextUniqueNumber = 1;
    BattleUnitData::sClearUnits();
    BattleUnitData::sClearSkillList();
    BattleUnitData::sClearEnchantList();
    if (isNewBattle) HiramekiCondition::sResetFlags();
}

std::vector<std::string> preloadedAnimations() {
    return {
        "battle_system_drop_unit_anime.ssba",
        "battle_system_drop_item_anime.ssba",
        "battle_system_drop_aura_0001_anime.ssba",
        "battle_system_gion_01_anime.ssba",
        "battle_system_gion_03_anime.ssba",
        "battle_system_gion_05_anime.ssba",
        "skill_common_status_burn_anime.ssba",
        "battle_system_skill_premotion_0001_anime.ssba",
        "battle_system_skill_premotion_0002_anime.ssba",
        "battle_system_skill_premotion_0003_anime.ssba",
        "battle_system_skill_premotion_0004_anime.ssba",
        "battle_system_reinforce_relief_enemy_anime.ssba",
        "battle_system_sight_skill_play_anime.ssba",
        "battle_system_sight_skill_wate_anime.ssba",
        "battle_system_sight_player_anime.ssba",
        "battle_system_sight_premotion_boss_anime.ssba",
        "battle_system_sight_premotion_anime.ssba",
        "battle_system_die_enemy_anime.ssba",
        "battle_system_die_boss_anime.ssba",
        "battle_system_die_player_0001_anime.ssba",
        "battle_system_gp_get_anime.ssba",
        "battle_system_sight_boss_anime.ssba",
        "battle_system_sight_enemy_anime.ssba",
        "battle_system_sight_weakpoint_anime.ssba",
        "battle_system_sight_boss_stop_anime.ssba",
        "battle_system_sight_enemy_stop_anime.ssba",
        "skill_common_status_frostbite_anime.ssba",
        "battle_system_falling_sweat_anime.ssba",
        "ui_anime_battleheart_01.ssba",
        "tac_effect_komamovesmoke_0001_anime_1_root.ssba",
        "tac_effect_komamovestart_0001_anime_1.ssba",
        "battle_system_reinforce_relief_player_anime.ssba",
        "battle_anime_1more_anime.ssba",
        "battle_anime_1more_ringout.ssba",
        "battle_anime_floor_clear_anime.ssba",
        "skill_common_status_confusion_anime.ssba",
        "battle_system_weekpoint_hit_anime.ssba",
        "tac_etc_normal_hit_01.ssba",
        "tac_cameramove_0001_anime_1_m.ssba",
        "battle_system_drop_aura_0002_anime.ssba",
        "battle_system_die_player_0002_anime.ssba",
        "battle_system_die_player_0003_anime.ssba",
        "skill_common_status_darkness_anime.ssba",
        "skill_common_status_paralysis_anime.ssba",
        "drop_effect_anime.ssba",
        "battle_system_gion_02_anime_v_2_1_0.ssba",
        "skill_common_status_heal_light_anime.ssba",
        "tac_effect_wallhit_anime_1.ssba",
        "battle_system_gion_07_anime.ssba",
        "skill_class_cure_anime.ssba",
        "battle_system_skill_gokou_anime.ssba",
        "skill_common_status_heal_anime.ssba",
        "battle_system_hirameki_0002_anime.ssba",
        "battle_system_hirameki_0000_anime.ssba",
        "skill_class_gprecover_anime.ssba",
        "battle_system_gion_06_anime.ssba",
        "battle_system_gion_04_anime.ssba",
        "battle_system_wall_break_02_anime.ssba",
        "battle_system_wall_break_01_anime.ssba",
        "battle_system_object_break_01_anime.ssba",
        "tac_etc_heal_numbers_0001_root.ssba",
        "tac_etc_heal_numbers_0002_root.ssba",
        "battle_system_drop_coin_0001_anime_0001.ssba",
        "battle_system_drop_coin_0002_anime_0001.ssba",
        "battle_system_drop_coin_0003_anime_0001.ssba",
        "tac_drawbow_effect_0001_loop_0011_anime_1.ssba",
        "tac_drawbow_effect_0001_loop_0012_anime_1.ssba",
        "tac_drawbow_effect_0001_loop_0013_anime_1.ssba",
        "tac_drawbow_effect_0001_loop_0014_anime_1.ssba",
        "battle_system_chain_0002_anime.ssba",
        "battle_system_chain_0003_anime.ssba",
        "battle_system_chain_0004_anime.ssba",
        "system_unit_kiraeff_01.ssba",
        "system_unit_kiraeff_02.ssba",
        "system_unit_kiraeff_03.ssba",
        "system_unit_kiraeff_04.ssba",
    };
}

}  // namespace Battle
