// What the scene tells the other members of a room.
#include "battle/engine/battle_context.h"
#include "battle/engine/battle_scene.h"
#include "framework/core/platform/not_built_yet.h"

bool BattleScene::isGuest() const {
    NOT_BUILT_YET("telling a room's guest from its host");
    return false;
}

void BattleScene::stopSync() {
    NOT_BUILT_YET("ending the room's session");
}

std::unique_ptr<BattleContext> BattleScene::createMultiContext() {
    NOT_BUILT_YET("the states of a battle in a room");
    return std::make_unique<BattleContext>();
}

void BattleScene::mSendAction(int, int, engine::Point, bool, bool) {
    NOT_BUILT_YET("telling the room of an action");
}

void BattleScene::mSendSyncData(int, bool) {
    NOT_BUILT_YET("telling the room of the board");
}

void BattleScene::mSendContinued() {
    NOT_BUILT_YET("telling the room of a continue");
}

void BattleScene::mSendQuestResult() {
    NOT_BUILT_YET("telling the room of the result");
}

bool BattleScene::receiveWatchedAction() {
    NOT_BUILT_YET("following another member's action");
    return false;
}

void BattleScene::beginMemberTurn(const BattleUnitData&) {
    NOT_BUILT_YET("a member's time, and the yell button");
}

void BattleScene::addTurnNotice(engine::Node*, const BattleUnitData&) {
    NOT_BUILT_YET("the notice over the acting member's icon");
}
