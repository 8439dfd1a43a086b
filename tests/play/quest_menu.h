// Helpers for the quest menu, in which the player chooses to play alone, as a host or as a guest.
#pragma once

#include "play/scenes.h"
#include "play/steps.h"

namespace play {

inline constexpr const char *kSingle = "qst_btn_single_v_1_3_0.png",
                            *kAsHost = "qst_btn_recruit_fellow_v_1_3_0.png",
                            *kAsGuest = "qst_btn_party_participation_v_1_3_0.png",
                            *kNeighbours = "qst_btn_neighbor_v_1_3_0.png",
                            *kNormal = "qst_btn_normal_v_1_3_0.png", *kSpecial = "qst_btn_sp_v_1_3_0.png",
                            *kTicket = "qst_btn_chicket_v_1_3_0.png";

// Waits until the menu's buttons respond to touches.
inline void awaitQuestMenu(Player& player) {
    player.waitForScene("QuestSelectScene");
    player.waitFor(picture("qst_bnr_bg_v_1_3_0.png"));
    waitForScreen(player);
    player.pass(1);
}

inline void openQuestMenu(Player& player) {
    openScene<QuestSelectScene>(player, tamselBase::Transition::Top);
    awaitQuestMenu(player);
}

// Presses these buttons in order. They must lead from the first page of the menu to a list of stages.
inline void chooseStages(Player& player, std::initializer_list<const char*> buttons) {
    for (const char* const button : buttons) press(player, button, kButtonLockSeconds);
    player.waitForScene("QuestStageScene");
}

}  // namespace play
