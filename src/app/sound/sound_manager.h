// All that the game lets the player hear: effects (SE), voices, jingles (JIN) and music (BGM), by the names
// of their files and at the player's volumes. A file that is missing is silence. GL thread only.
#pragma once

#include <string>

class SoundMedia;

class SoundManager {
public:
    // The device's ports: twelve for effects, two for voices, the jingle, two for music in turn.
    static constexpr int kEffectPorts = 12, kVoicePort = 12, kVoicePorts = 2, kJinglePort = 14,
                         kMusicPort = 15, kPorts = 17;
    enum BGM_SLOT { BGM_SLOT_FIRST = 0, BGM_SLOT_SECOND = 1 };
    static constexpr const char* kDecideSound = "se02_decied.ogg";

    // After the sound device has started.
    static void init();
    // Silence, all files let go, and as before `init`.
    static void term();

    // ---- Without a gain these play at the effect volume; a gain above that volume is scaled by it. At
    // volume 0 nothing is even loaded. The same effect again within 20 ms is dropped, within 200 ms it sounds
    // beside itself, later it restarts.
    static void playSE(const std::string& name);
    static void playSE(const std::string& name, float gain);
    static void stopSeAll();
    // False when it does not play: two voices at a time, and one jingle.
    static bool playVOICE(const std::string& name);
    static bool playVOICE(const std::string& name, float gain);
    // The music is low while it plays.
    static bool playJIN(const std::string& name);
    static bool playJIN(const std::string& name, float gain);
    static void stopJIN();

    // ---- Music loops. Asking for what plays already leaves it playing, and answers false.
    static bool playBGM(const std::string& name);
    static bool playBGM(const std::string& name, float gain);
    static void stopBGM();
    // Low, or back at the music volume.
    static void fadeVolumeBGM(bool down);
    // For the volume sliders.
    static void fadeVolumeBGMValue(float gain);
    static void fadeVolumeSeValue(float gain);

    // ---- Ports; null for a number that is none.
    static SoundMedia* getSound(int index);
    // The first effect that is bound, else port 0.
    static SoundMedia* getSeSound();
    static SoundMedia* getBgmSound();
    static SoundMedia* getBgmSound(BGM_SLOT slot);

    // ---- The effects of the screens
    static void playGameStartSE() { playSE("se01_gamestart.ogg"); }
    static void playDecideSE() { playSE(kDecideSound); }
    static void playDecideSEBig() { playSE("se03_decied_big.ogg"); }
    static void playSystemDecideSE() { playSE(kDecideSound); }
    static void playSystemUnitSetSE() { playSE("se06_unitset.ogg"); }
    static void playSystemLuckUpSE() { playSE("se10_lukup.ogg"); }
    static void playSystemCashSE() { playSE("se59_sys_cash.ogg"); }
    static void PlaySystemSlideSE() { playSE("se05_slide.ogg"); }
    static void PlaySystemFloorClearSE() { playSE("se48_floor_clear.ogg"); }

    // ---- The effects of the battle
    static void playNextFloorSE() { playSE("se17_btl_nextfloor.ogg"); }
    static void playPlayerTurnSE() { playSE("se18_btl_playerturn.ogg"); }
    static void playUnitShockSE() { playSE("se19_btl_unitshock4.ogg"); }
    static void playDamageSE() { playSE("se20_btl_damage2.ogg"); }
    static void playWeakHitSE() { playSE("se21_btl_weakhit.ogg"); }
    static void playWallNormalSE() { playSE("se23_btl_bound_unbreak.ogg"); }
    static void playWallPhysicsBootSE() { playSE("se24_btl_bound_blow.ogg"); }
    static void playWallForceStopSE() { playSE("se25_btl_bound_stop.ogg"); }
    static void playWallCounterDamageSE() { playSE("se26_btl_bound_dmg.ogg"); }
    static void playWallDamagedSE() { playSE("se27_btl_wall_dmg.ogg"); }
    static void playFallSE() { playSE("se29_btl_unit_fallout.ogg"); }
    static void playMagicCircleChangeSE() { playSE("se31_btl_fieldchange.ogg"); }
    static void playSkillStartSE() { playSE("se37_btl_skill_invocation.ogg"); }
    static void playSkillCooperateNormalSE() { playSE("se39_btl_skill_coop.ogg"); }
    static void playSkillCooperateLastSE() { playSE("se40_btl_skill_coop.ogg"); }
    static void playGiveUpSE() { playSE("se63_btl_giveup.ogg"); }
    static void playCreateSeedSE() { playSE("se66_btl_btlitem_advent.ogg"); }
    static void playGrowSeedSE() { playSE("se67_btl_btlitem_growth.ogg"); }
    static void playFallEndSE() { playSE("se69_btl_fall_bust.ogg"); }
    static void playDropExpSE() { playSE("se70_btl_exp_drop.ogg"); }
    static void playChain2SE() { playSE("se72_btl_chain2.ogg"); }
    static void playChain3SE() { playSE("se73_btl_chain3.ogg"); }
    static void playChain4SE() { playSE("se74_btl_chain4.ogg"); }
    static void playHiramekiSE() { playSE("se_btl_hirameki9c.ogg"); }
};
