// The title bar and the subtitle bar of HeaderView, which slide out from behind the header.
#include <iterator>

#include "app/chrome/header_view.h"
#include "app/widgets/screen.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace {

constexpr float kSlideSeconds = 0.2f;
// Distances from the top of the window to the top edges of the bars, as multiples of the header's height.
constexpr float kTitleDepth = 0.95f, kSubTitleDepth = 1.5f;

// Indexed by TitleBarType.
constexpr const char* kTitles[] = {
    "activeskillselect_title_main.png",
    "arearanking_title_main.png",
    "areascore_title_main.png",
    "baseunitselect_title_main.png",
    "battleselect_title_main.png",
    "harvokssellect_title_main.png",
    "cmn_title_main.png",
    "datamigration_title_main.png",
    "enhancement_title_main.png",
    "evolution_title_main.png",
    "friend_title_main.png",
    "friendapplication_title_main.png",
    "helperselect_title_main.png",
    "invitation_title_main.png",
    "itembox_title_main.png",
    "local_title_main.png",
    "materialunitselect_title_main.png",
    "messagebox_title_main.png",
    "profile_title_main.png",
    "quest_title_main.png",
    "harvokslist_title_main.png",
    "harvoksformation_title_main.png",
    "setting_title_main.png",
    "shop_title_main.png",
    "skillbox_title_main.png",
    "skillequipment_title_main.png",
    "specialbonus_title_main.png",
    "stage_title_main.png",
    "teamorganization_title_main.png",
    "teamselect_title_main.png",
    "teamunit_title_main.png",
    "termsofuse_title_main.png",
    "unit_title_main.png",
    "unitbox_title_main.png",
    "unitdetail_title_main.png",
    "unitresult_title_main.png",
    "unitsell_title_main.png",
    "unitsynthesis_title_main.png",
    "userresult_title_main.png",
    "menu_title_main.png",
    "record_title_main.png",
    "menuother_title_main.png",
    "mission_title_main.png",
    "mygroup_title_main.png",
};
static_assert(std::size(kTitles) == HeaderView::kMyGroup + 1);

Point topOfWindow() {
    return {screen::centre().x, screen::size().height};
}

FiniteAction* slideTo(const Node* bar, float depth) {
    return MoveTo::create(kSlideSeconds,
                          {bar->getPositionX(), topOfWindow().y - depth * HeaderView::headerHeight()});
}

}  // namespace

void HeaderView::showTitleBar(TitleBarType type) {
    if (type >= 0 && type < std::ssize(kTitles)) showTitleBar(kTitles[type]);
}

void HeaderView::showTitleBar(const char* image) {
    Sprite* const sprite = Sprite::create(image);
    const Sprite* const shown = getChildByTag<Sprite>(kTitleBarTag);
    if (sprite && !(shown && shown->getTexture() == sprite->getTexture())) showTitleBar(sprite);
}

void HeaderView::showTitleBar(Sprite* sprite) {
    removeTitleBar();
    screen::add(this, sprite, {.at = topOfWindow(), .anchor = screen::kTop, .z = 1, .tag = kTitleBarTag});
    if (sprite) sprite->runAction(slideTo(sprite, kTitleDepth));
}

void HeaderView::hideTitleBar() {
    Node* const bar = getChildByTag(kTitleBarTag);
    if (!bar) return;
    bar->setTag(kNoTag);  // lookups must not find the bar while it slides out
    bar->stopAllActions();
    bar->runAction(Sequence::create({slideTo(bar, 0), RemoveSelf::create()}));
    outgoingTitle_ = bar;
}

void HeaderView::removeTitleBar() {
    removeChildByTag(kTitleBarTag);
    if (const Ref<Node> leaving = std::exchange(outgoingTitle_, nullptr)) leaving->removeFromParent();
}

void HeaderView::showSubTitleBar(const std::string& text, const Point& offset) {
    removeSubTitleBar();
    Sprite* const bar =
        screen::addPicture(this, "cmn_bg_subtxt.png",
                           {.at = topOfWindow() + offset, .anchor = screen::kTop, .tag = kSubTitleBarTag});
    screen::addLabel(bar, text, {.size = 14}, {.at = screen::middleOf(bar), .tag = kSubTitleTag});
    bar->runAction(slideTo(bar, kSubTitleDepth));
}

void HeaderView::changeSubTitle(const std::string& text) {
    if (const Node* const bar = getChildByTag(kSubTitleBarTag))
        bar->getChildByTag<ZQLabelTTF>(kSubTitleTag)->setString(text);
}
