// Preparations for a battle. Call these functions in this order before the first scene. The loading scene
// does this for quests, but the tutorial and the practice battle have to call them themselves.
// BattleScene::mFinalizeSceneCommon undoes the preparations.
#pragma once

namespace Battle {

// Removes all textures from memory, and creates the scoreboard. Animations that are loaded later stay in
// memory. Returns false if there was already a scoreboard, which means that the battle isn't new.
bool openBattle();
// Removes the pieces, skills and enchantments of an interrupted battle. If that battle is resumed, they are
// created again.
void resetPieces(bool isNewBattle);

}  // namespace Battle
