#include "app/decks/deck_page_parts.h"

#include "app/units/unit_icon.h"
#include "app/units/unit_images.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

namespace deck_page {

void addHeading(Node* base, int number, const Point& caption, const Point& numberAt) {
    constexpr float kCaptionScale = 1.3f, kNumberScale = 0.9f;
    screen::addPicture(base, "unit_deck_txt_team.png", {.at = caption, .scale = kCaptionScale});
    screen::addNumber(base, number, {.at = numberAt, .scale = kNumberScale});
}

UnitIcon* addUnit(Node* base, const UserCardInfo& unit, const Point& at, const UnitColumnLayout& layout) {
    constexpr float kStatusSize = 12;
    UnitIcon* const icon = screen::add(base, UnitIconFactory::createIcon(unit), {.at = at});
    if (icon)
        screen::add(icon, UnitIconFactory::createLevelFrame(unit.level, unit.card_id),
                    {.at = {0, -layout.levelOffsetDown}});
    for (std::size_t row = 0; const int value : {unit.hit_point, unit.attack, unit.reach})
        screen::add(base, UnitImageCreator::createStatusLabel(value, kStatusSize),
                    {.at = {at.x + layout.statusOffsetX, layout.statusY[row++]}, .anchor = screen::kRight})
            ->setShadow(kBlack);
    return icon;
}

void addTotal(Node* base, std::int64_t hitPoints, const Point& at) {
    screen::addLabel(base, std::to_string(hitPoints), {.size = 18}, {.at = at, .tag = kTotalTag});
}

Node* addArrow(Menu* menu, const Point& at, float sway) {
    constexpr float kPressedScale = 0.95f;
    const char* const picture = sway < 0 ? "cmn_paginate_arrow_left.png" : "cmn_paginate_arrow_right.png";
    MenuItemImage* const arrow = screen::add(menu, MenuItemImage::create(picture, picture), {.at = at});
    if (Node* const pressed = arrow->getSelectedImage()) pressed->setScale(kPressedScale);
    UIAnimation::pointThisWayX(arrow, sway);
    return arrow;
}

}  // namespace deck_page
