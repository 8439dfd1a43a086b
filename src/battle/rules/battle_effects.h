// What the battle shows for a moment: animations that play once, floating numbers, and the small chips.
//
//     Battle::playEffect(scene->mMainLayer, "skill_class_cure_anime.ssba", {.at = unit->position()});
#pragma once

#include <optional>
#include <string>

#include "app/widgets/zqss_player.h"
#include "battle/rules/battle_types.h"

class BattleCommonLayer;

namespace Battle {

struct Effect {
    engine::Point at{};
    int z = z::kEffect;
    float delay = 0;  // seconds
    float scale = 1;
    float rotation = 0;
    std::optional<int> tag{};
    SSPlayer::Replacements replacements{};
};

// Plays once and removes itself, unless it is given another end callback. Null when there is no such
// animation or no parent: the battle goes on without it.
ZQSSPlayer* playEffect(engine::Node* parent, const std::string& file, const Effect& effect = {});
// The same for a player that is made already; the replacements are not read.
ZQSSPlayer* playEffect(engine::Node* parent, ZQSSPlayer* player, const Effect& effect = {});
// Plays until it is removed.
ZQSSPlayer* loopEffect(engine::Node* parent, const std::string& file, const Effect& effect = {});
// Seconds, without the delay; 0 for null.
float durationOf(const ZQSSPlayer* player);
// Every child with that tag. The parent may be null.
void removeChildren(engine::Node* parent, int tag);

// A negative value is a heal. Damage is red for a relation above 0 and blue for one below.
BattleCommonLayer* gCreateDamageLayer(int value, int kindRelation, float delay);

std::string gGetFaceTextureName(int face);
std::string gGetCoinTextureName(kBattleSideId side, int coin);
engine::Sprite* gCreateChipSprite(int face, kBattleSideId side, int coin);
engine::Sprite* gCreateOrderSprite(int number, kBattleSideId side, int rarity, kBattleKind kind);

}  // namespace Battle
