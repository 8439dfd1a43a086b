// What is done between a start document and a battle's first scene, in this order: by the loader scene for a
// quest, and by tutorial and practice for themselves. BattleScene::mFinalizeSceneCommon undoes it.
#pragma once

namespace Battle {

// Drops the menus' pictures, keeps every animation that is read from now on, and makes the scoreboard. False
// when there is one already: the battle is not new.
bool openBattle();
// Whatever a battle that was left in the middle still holds. A saved one builds its own again.
void resetPieces(bool isNewBattle);

}  // namespace Battle
