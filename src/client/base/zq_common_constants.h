// The element and the weapon of a card, a skill or a piece, by the numbers that master data and server use.
#pragma once

namespace ZQCommonConstants {

// Fire beats wind, wind water, water fire; light and dark beat each other.
enum class kBattleKind { None, Fire, Water, Wind, Light, Dark };
enum class kWeapon { None, Sword, Spear, Axe, Bow, Knuckle, Magic };
enum class kClassCategory { None, Human, Beast, Undead, Machine, God, Demon, Dragon, Fairy };

}  // namespace ZQCommonConstants
