#include "scenes/quest/decks/quest_deck_select_over_view.h"

#include "app/decks/unit_deck_page_index_layer.h"
#include "app/units/unit_icon.h"
#include "app/units/unit_images.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"
#include "client/data/unit_cache.h"
#include "client/storage/personal_database.h"
#include "engine/text/picture_labels.h"

using namespace engine;
using namespace tamselApp::ui;

namespace {

constexpr float kStartButtonY = 130, kDotsY = 180, kBaseY = 306;
constexpr float kArrowY = 286, kLeftArrowX = 4, kRightArrowInset = 24, kArrowSway = 2;

// On a team's base.
constexpr Point kCaption{148, 200}, kNumber{178, 201}, kTotal{187, 16};
constexpr float kCaptionScale = 1.3f, kNumberScale = 0.9f;
constexpr std::array<float, UserDeckInfo::kPositions> kPlaceX{52, 121, 190};
constexpr float kSupporterX = 259, kIconY = 148;
constexpr Point kLevelFrame{0, -36};  // from the icon
constexpr float kStatusReach = 23, kStatusSize = 12, kTotalSize = 18;
constexpr struct {
    int UserCardInfo::*value;
    float y;
} kStatusRows[] = {{&UserCardInfo::hit_point, 88}, {&UserCardInfo::attack, 71}, {&UserCardInfo::reach, 55}};

Node* mCreateTeamFrame(Node* page, int number) {
    Node* const base =
        screen::addPicture(page, "qst_team_base_001.png", {.at = {screen::centre().x, kBaseY}});
    screen::addPicture(base, "unit_deck_txt_team.png", {.at = kCaption, .scale = kCaptionScale});
    screen::add(base, BitmapLabel::create(std::to_string(number), kNumberFont),
                {.at = kNumber, .scale = kNumberScale});
    return base;
}

// Gives its icon, or null.
Node* addPane(Node* base, const UserCardInfo& unit, float x) {
    UnitIcon* const icon = screen::add(base, UnitIconFactory::createIcon(unit), {.at = {x, kIconY}});
    if (icon)
        screen::add(icon, UnitIconFactory::createLevelFrame(unit.level, unit.card_id), {.at = kLevelFrame});
    for (const auto& row : kStatusRows)
        screen::add(base, UnitImageCreator::createStatusLabel(unit.*row.value, kStatusSize),
                    {.at = {x + kStatusReach, row.y}, .anchor = screen::kRight})
            ->setShadow(kBlack);
    return icon;
}

void addArrow(Menu* menu, const char* picture, float x, float sway) {
    constexpr float kPressedScale = 0.95f;
    MenuItemImage* const arrow = screen::add(menu, MenuItemImage::create(picture, picture),
                                             {.at = {x, kArrowY}, .anchor = screen::kBottomLeft});
    arrow->getSelectedImage()->setScale(kPressedScale);
    UIAnimation::pointThisWayX(arrow, sway);
}

// They only hint at swiping.
void mShowDeckChangeButton(Node* page) {
    Menu* const menu = screen::addMenu(page);
    addArrow(menu, "cmn_paginate_arrow_left.png", kLeftArrowX, -kArrowSway);
    addArrow(menu, "cmn_paginate_arrow_right.png", screen::size().width - kRightArrowInset, kArrowSway);
}

}  // namespace

QuestDeckSelectOverView* QuestDeckSelectOverView::create(MenuItem::Handler start,
                                                         UnitDeckDetailHandler::Host host) {
    auto* const view = createWith<QuestDeckSelectOverView>([](Layer& made) { return made.init(); });
    view->start_ = start;
    view->detailHost_ = std::move(host);
    return view;
}

void QuestDeckSelectOverView::show(const std::vector<UserDeckInfo>& decks, const UserCardInfo& supporter) {
    if (sCurrentTeam < 0 || sCurrentTeam >= std::ssize(decks)) sCurrentTeam = 0;
    supporter_ = supporter;
    mShowGotoQuestButton();
    dots_ = screen::add(this, UnitDeckPageIndexLayer::create(), {.at = {screen::centre().x, kDotsY}, .z = 1});
    dots_->setPage(sCurrentTeam);
    buildDecksPager(decks);
}

void QuestDeckSelectOverView::mShowGotoQuestButton() {
    startButton_ = screen::addButton(screen::addMenu(this, {.z = 1}), "cmn_btn_battlestart.png", start_,
                                     {.at = {screen::centre().x, kStartButtonY}});
}

void QuestDeckSelectOverView::buildDecksPager(const std::vector<UserDeckInfo>& decks) {
    QXPager* const pager = screen::add(this, QXHorizontalPager::create(screen::size(), decks.size() > 1));
    Icons icons;
    for (int number = 1; const UserDeckInfo& deck : decks)
        pager->addItem(mCreateDeckOverview(deck, number++, icons));
    detailHandler_.setup(pager->getListView(), icons, detailHost_);
    pager->registerEventListener(&detailHandler_);
    pager->registerEventListener(this);
    pager->setIndex(static_cast<unsigned>(sCurrentTeam), false);
}

Layer* QuestDeckSelectOverView::mCreateDeckOverview(const UserDeckInfo& deck, int number,
                                                    Icons& icons) const {
    Layer* const page = Layer::create();
    mCreateTeamLayer(deck, mCreateTeamFrame(page, number), icons);
    mShowDeckChangeButton(page);
    return page;
}

void QuestDeckSelectOverView::mCreateTeamLayer(const UserDeckInfo& deck, Node* base, Icons& icons) const {
    std::int64_t hitPoints = 0;
    const auto add = [&](const UserCardInfo& unit, float x) {
        if (Node* const icon = addPane(base, unit, x)) icons.push_back(icon);
        hitPoints += unit.hit_point;
    };
    for (std::size_t place = 0; place < deck.cards.size(); ++place)
        if (const UserCardInfo* const unit = UnitCache::getInstance()->getCacheByID(deck.cards[place]))
            add(*unit, kPlaceX[place]);
    if (supporter_.card_id != 0) add(supporter_, kSupporterX);
    screen::addLabel(base, std::to_string(hitPoints), {.size = kTotalSize}, {.at = kTotal, .tag = kTotalTag});
}

void QuestDeckSelectOverView::pageIndexChanged(QXPager*, unsigned, unsigned newIndex) {
    sCurrentTeam = static_cast<int>(newIndex);
    PersonalDatabase::getInstance()->updateCurrentDeckIndex(sCurrentTeam);
    dots_->setPage(sCurrentTeam);
}
