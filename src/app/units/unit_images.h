// The single pictures and labels of units, weapons and evolution items, which screens place themselves. A
// picture that is missing, or whose kind is unknown, gives null.
#pragma once

#include <cstdint>
#include <string>

#include "client/base/zq_common_constants.h"
#include "engine/nodes/sprite.h"
#include "rules/units.h"

class ZQLabelTTF;

// From here on a unit's bond is shown as "MAX".
inline constexpr int kFullBond = rules::kMaxLuck;

class UnitImageCreator {
public:
    UnitImageCreator() = delete;

    static std::string mainImageName(std::int64_t imageNumber);
    // Of the bonus that a unit gives once its bond is as strong as its card allows.
    static std::string bondBonusImageName(int rarity);

    static engine::Sprite* createMainImage(std::int64_t imageNumber);
    static engine::Sprite* createSubImage(std::int64_t imageNumber);
    static engine::Sprite* createIconImage(std::int64_t imageNumber);
    // Both as large as an icon. An unknown element has a plain frame.
    static engine::Sprite* createFrame(ZQCommonConstants::kBattleKind element);
    static engine::Sprite* createWeaponMark(ZQCommonConstants::kWeapon weapon);
    static engine::Sprite* createWeaponIcon(ZQCommonConstants::kWeapon weapon);
    static engine::Sprite* createClassIcon(ZQCommonConstants::kClassCategory category);

    static ZQLabelTTF* createNameLabel(const std::string& text, float size);
    static ZQLabelTTF* createStatusLabel(int value, float size);
    static ZQLabelTTF* createStatusLabelWithFormat(const std::string& format, int value, float size);
    static ZQLabelTTF* createWeaponLabel(int weapon, float size);
};

// The weapon's name as a small picture.
class WeaponTxtIcon {
public:
    static engine::Sprite* create(ZQCommonConstants::kWeapon weapon);
};

class ItemIcon : public engine::Sprite {
public:
    enum FrameUse { kNormal = 0, kResult = 1 };

    // An unknown item looks like the first.
    static ItemIcon* create(int itemId, FrameUse use = kNormal);
};
