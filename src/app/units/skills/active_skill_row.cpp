#include "app/units/skills/active_skill_row.h"

#include "app/units/unit_images.h"
#include "app/widgets/screen.h"
#include "client/base/format_text.h"

using namespace engine;

namespace {

constexpr float kIconScale = 0.9f, kIconInset = 3, kIconHeight = 0.675f;
constexpr Point kRarity{37, 21}, kLevel{253, 70}, kName{58, 67}, kDescription{52, 36};
constexpr Point kCooperate{114, 52}, kCost{189, 52}, kWeaponText{27, 27};
constexpr screen::LabelStyle kNumberStyle{.size = 13}, kNameStyle{.size = 13, .maxWidth = 170};
constexpr screen::LabelStyle kDescriptionStyle{.size = 9, .box = {190, 0}, .align = TextAlignment::Left};

}  // namespace

void ActiveSkillRow::drawOn(Node* row, Node* icon, int z) const {
    const auto addText = [&](const std::string& text, const screen::LabelStyle& style, Point at,
                             Point anchor) {
        return screen::addLabel(row, text, style, {.at = at, .anchor = anchor, .z = z});
    };
    if (icon) {
        const Point place{screen::middleOf(icon).x + kIconInset, row->getContentSize().height * kIconHeight};
        screen::add(row, icon, {.at = place, .scale = kIconScale, .z = z});
    }
    addText(formatText("★%d", rarity), kNumberStyle, kRarity, screen::kTopRight)->setStroke(kBlack, 1);
    addText(formatText("%02d", level), kNumberStyle, kLevel, screen::kMiddle);
    addText(name, kNameStyle, kName, screen::kLeft);
    addText(description, kDescriptionStyle, kDescription, screen::kTopLeft);
    addText(formatText("%d%%", cooperate), kNumberStyle, kCooperate, screen::kRight);
    addText(formatText("%2d", needGp), kNumberStyle, kCost, screen::kRight);
    screen::add(row, WeaponTxtIcon::create(weapon), {.at = kWeaponText, .z = z});
}
