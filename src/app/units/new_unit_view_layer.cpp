#include "app/units/new_unit_view_layer.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "app/units/skill_icons.h"
#include "app/units/unit_detail_layer.h"
#include "app/units/unit_images.h"
#include "app/widgets/animations.h"
#include "app/widgets/screen.h"
#include "client/base/format_text.h"
#include "client/data/unit_local_db.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"

using namespace engine;

namespace {

constexpr float kNameBelowCentre = 0.34f, kHintBelowCentre = 0.412f;  // fractions of the window's height
constexpr Point kSkillNamePosition{12, -121};
constexpr screen::LabelStyle kName{.size = 16}, kSkillName{.size = 14, .maxWidth = 185};
constexpr float kBeforeSkillName = 1.7f, kFadeTime = 0.5f;

// Returns the level of the animation, from 1 to 4. Rarer units get a more elaborate animation.
int presentationLevelOf(int rarity) {
    return std::clamp(rarity - 1, 1, 4);
}

}  // namespace

NewUnitViewLayer* NewUnitViewLayer::create(std::uint64_t userCardId, UnitViewFinishHandler* handler) {
    return createWith<NewUnitViewLayer>(
        [&](NewUnitViewLayer& layer) { return layer.init(userCardId, handler); });
}

bool NewUnitViewLayer::init(std::uint64_t userCardId, UnitViewFinishHandler* handler) {
    const UserCardInfo* const unit = UnitCache::getInstance()->getCacheByID(userCardId);
    if (!init() || !unit) return false;
    unit_ = *unit;
    handler_ = handler;

    const MasterCardInfo& master = masterOf(unit_);
    const int presentationLevel = presentationLevelOf(master.rarity);
    addAnimation(
        formatText("gacha_anime_get_first_%02d.ssba", presentationLevel), kUnitTag,
        {{"mn_before.png", UnitImageCreator::mainImageName(master.image_number)},
         {"gacha_anime_get_first_ui_dummy.png",
          presentationLevel > 1 ? "gacha_anime_get_first_ui_02.png" : "gacha_anime_get_first_ui_01.png"}});
    addAnimation(formatText("gacha_anime_get_first_star%02d.ssba", master.rarity), kStarsTag);
    screen::addLabel(this, master.getFullName(), kName,
                     {.at = {0, -kNameBelowCentre * screen::size().height}, .tag = kNameTag, .hidden = true});
    initSkillEffect(unit_);
    return true;
}

void NewUnitViewLayer::addAnimation(const std::string& file, int tag,
                                    const SSPlayer::Replacements& replacements) {
    if (SSPlayer* const player =
            screen::addAnimation(this, file, screen::kOnce, {.tag = tag, .hidden = true}, replacements))
        player->addDelegate(this);
}

void NewUnitViewLayer::initSkillEffect(const UserCardInfo& unit) {
    const SkillInfo* const skill = firstSkillOf(unit);
    if (!skill) return;

    using Icon = ActiveSkillIcon;
    SSPlayer::Replacements icon;
    if (const char* const ground = Icon::getSkillIconPngNameBattleKind(Icon::kBattleKind{skill->element}))
        icon["skill_icon_ability_dummy.png"] = ground;
    if (const char* const weapon = Icon::getSkillIconPngNameWeapon(Icon::kWeapon{skill->weapon}))
        icon["skill_icon_cmn_dummy.png"] = weapon;
    addAnimation("gacha_anime_get_first_skill.ssba", kSkillTag, icon);
    if (getChildByTag(kSkillTag))
        screen::addLabel(this, skill->name, kSkillName,
                         {.at = kSkillNamePosition, .tag = kSkillNameTag, .hidden = true});
}

// ---- The presentation

void NewUnitViewLayer::start() {
    if (isStart()) return;
    if (!playAnimation(kUnitTag)) startStars();
    playAnimation(kSkillTag);

    Node* const name = getChildByTag(kNameTag);
    name->setVisible(true);
    name->setScale(0.1f);
    name->runAction(Sequence::create(
        {Delay::create(0.1f), ScaleTo::create(0.25f, 1.2f), Delay::create(0.1f), ScaleTo::create(0.1f, 1)}));

    if (Node* const skillName = getChildByTag(kSkillNameTag)) {
        const float squeezed = skillName->getScaleX();
        skillName->setVisible(true);
        skillName->setScale(0.01f);
        skillName->runAction(
            Sequence::create({Delay::create(kBeforeSkillName), ScaleTo::create(0.15f, squeezed, 1)}));
    }
}

bool NewUnitViewLayer::isStart() const {
    const SSPlayer* const player = getChildByTag<SSPlayer>(kUnitTag);
    return player && player->isPlaying();
}

bool NewUnitViewLayer::playAnimation(int tag) {
    SSPlayer* const player = getChildByTag<SSPlayer>(tag);
    if (!player) return false;
    player->setVisible(true);
    player->play();
    return true;
}

// Starts the star animation. Further calls do nothing, because the unit's animation may send several cues. If
// the stars are missing, ends the presentation.
void NewUnitViewLayer::startStars() {
    const Node* const stars = getChildByTag(kStarsTag);
    if (!stars)
        end();
    else if (!stars->isVisible())
        playAnimation(kStarsTag);
}

void NewUnitViewLayer::onUserData(SSPlayer* player, SSUserDataEventArgs* args) {
    const char* const text = args->getUserData()->text;
    if (player->getTag() == kUnitTag) startStars();
    if (player->getTag() == kStarsTag && text && std::string_view(text).find("end") != std::string_view::npos)
        end();
}

void NewUnitViewLayer::end() {
    if (std::exchange(ended_, true)) return;
    screen::addPicture(this, "unit_txt_tap.png", {.at = {0, -kHintBelowCentre * screen::size().height}});
}

// ---- The detail

void NewUnitViewLayer::viewDetail() {
    if (getChildByTag(kDetailTag) || unit_.id == 0) return;
    UnitDetailLayer* const detail = screen::add(this, UnitDetailLayer::create(unit_, false, false),
                                                {.at = -screen::centre(), .tag = kDetailTag});
    detail->setCloseButtonCallback([this] { closeUnitDetail(); });
    detail->popup(false);
    detail->setOptionButtonEnable(false);
}

void NewUnitViewLayer::closeUnitDetail() {
    if (getChildByTag(kFadeTag)) return;
    screen::add(this, ColorLayer::create(), {.at = -screen::centre(), .tag = kFadeTag})
        ->runAction(Sequence::create({FadeIn::create(kFadeTime), screen::call([this] { fadeEnd(); })}));
}

void NewUnitViewLayer::fadeEnd() {
    if (UnitViewFinishHandler* const handler = std::exchange(handler_, nullptr))
        handler->gachaUnitViewFinish();
}
