// The deck choice of a host or a guest: the room's watchword, and making or joining the room.
#include "framework/core/platform/not_built_yet.h"
#include "scenes/quest/decks/quest_deck_select_scene.h"

void QuestDeckSelectScene::showWatchwordButton() {
    NOT_BUILT_YET("a room's watchword");
}

void QuestDeckSelectScene::setupMultiQuest() {
    NOT_BUILT_YET("making or joining a room");
}
