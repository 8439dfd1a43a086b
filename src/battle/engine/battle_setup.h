// What is done between a start document and a battle's first scene, in this order. The loader scene does it
// for a quest; tutorial and practice do the first two themselves. BattleScene::mFinalizeSceneCommon undoes
// it.
#pragma once

#include <string>
#include <vector>

namespace Battle {

// Drops the menus' pictures, keeps every animation that is read from now on, and makes the scoreboard. False
// when there is one already: the battle is not new.
bool openBattle();
// Whatever a battle that was left in the middle still holds. A saved one builds its own again.
void resetPieces(bool isNewBattle);
// Those whose pictures are loaded beforehand, so that no action waits for one.
std::vector<std::string> preloadedAnimations();

}  // namespace Battle
