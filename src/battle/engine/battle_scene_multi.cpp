// What the scene tells the other members of a room.
#include "battle/engine/battle_scene.h"
#include "framework/core/platform/not_built_yet.h"

void BattleScene::mSendAction(int, int, engine::Point, bool, bool) {
    NOT_BUILT_YET("telling the room of an action");
}

void BattleScene::mSendSyncData(int, bool) {
    NOT_BUILT_YET("telling the room of the board");
}

void BattleScene::mSendContinued() {
    NOT_BUILT_YET("telling the room of a continue");
}
