// The stamina display of HeaderView. The stamina is calculated from the steady clock instead of being counted
// up by a timer. It is therefore correct even after a long time in the background, and doesn't depend on the
// phone's clock settings.
#include "app/chrome/header_view.h"
#include "app/widgets/colors.h"
#include "app/widgets/label.h"
#include "client/base/format_text.h"
#include "rules/prices.h"
#include "rules/saturate.h"
#include "rules/stamina.h"

using namespace engine;

namespace {

constexpr float kGaugeFrames = 60;

}  // namespace

void HeaderView::setData(const DashboardInfo& dashboard) {
    data_ = dashboard;
    setHomeArea(data_.base_mesh_name, data_.base_mesh_id);
    setFlag(data_.country);
    setUserRank(data_.level);
    setCurrentExp(data_.exp);
    setCoin(data_.current_money);
    setKpoint(data_.kpoint);
    setFriendPoint(data_.friend_point);
    setMaxStamina(data_.max_stamina);
    sinceSync_.restart();
    setCurrentStamina(rules::saturate(std::int64_t{data_.stamina} + data_.additional_stamina), false);
}

void HeaderView::setMaxStamina(int maximum) {
    data_.max_stamina = maximum;
    setLabelString(kMaxStaminaTag, formatText("/%d", maximum));
    if (const Node* const label = background_->getChildByTag(kMaxStaminaTag))
        background_->getChildByTag(kStaminaTag)->setPositionX(label->getBoundingBox().origin.x);
}

void HeaderView::setCurrentStamina(int value, bool animate) {
    const float shown = gaugeMotion_ ? gaugeMotion_->value : static_cast<float>(data_.stamina);
    if (stamina().isFull()) sinceSync_.restart();
    data_.stamina_full_recover_second = stamina().withPoints(value).secondsUntilFull;
    data_.stamina = value;

    gaugeMotion_.reset();
    if (animate) gaugeMotion_ = {shown, (static_cast<float>(value) - shown) / kGaugeFrames};
    showStamina();
}

void HeaderView::localRecoveryPoint(int points) {
    setCurrentStamina(rules::saturate(std::int64_t{data_.stamina} + points), true);
}

void HeaderView::localRecovery() {
    localRecoveryPoint(data_.max_stamina);
    addKpoint(-rules::kStaminaRecoveryPrice);
}

void HeaderView::enter() {
    Layer::enter();
    gaugeMotion_.reset();
    staminaTimer(0);  // adds stamina that recovered while the header was off stage
    schedule(&HeaderView::updateGuage);
    schedule(&HeaderView::staminaTimer, 1);
}

// Returns the stamina as last calculated. Its time to full stamina counts from the start of `sinceSync_`.
rules::Stamina HeaderView::stamina() const {
    return {data_.stamina, data_.max_stamina, data_.stamina_recovery_second,
            data_.stamina_full_recover_second};
}

rules::Stamina HeaderView::staminaNow() const {
    return stamina().after(static_cast<std::int64_t>(sinceSync_.elapsed() / 1000));
}

void HeaderView::staminaTimer(float) {
    if (gaugeMotion_) return;
    data_.stamina = staminaNow().points;
    showStamina();
}

void HeaderView::updateGuage(float) {
    if (!gaugeMotion_) return;
    auto& [value, step] = *gaugeMotion_;
    const float before = value, target = static_cast<float>(data_.stamina);
    value += step;
    if (value == before || (step < 0 ? value <= target : value >= target)) gaugeMotion_.reset();
    showStamina();
}

void HeaderView::showStamina() {
    const int shown = gaugeMotion_ ? rules::saturate(double{gaugeMotion_->value}) : data_.stamina;
    setInfoStaminaCurrent(shown);
    if (const int wait = staminaNow().secondsUntilNextPoint()) setStaminaRecoveryTime(wait);
    for (const int tag : {kCountdownIconTag, kCountdownTag})
        background_->getChildByTag(tag)->setVisible(shown < data_.max_stamina);
}

void HeaderView::setInfoStaminaCurrent(int points) {
    const int maximum = data_.max_stamina;
    const float width =
        maximum == 0 ? 0 : static_cast<float>(points) / static_cast<float>(maximum) * gaugeWidth_;
    setGaugeWidth(kStaminaGaugeTag, width);
    setGaugeWidth(kOverflowGaugeTag, width - gaugeWidth_);
    setLabelString(kStaminaTag, std::to_string(points), points > maximum ? screen::kOrange : kWhite);
}

void HeaderView::setStaminaRecoveryTime(int seconds) {
    background_->getChildByTag<ZQLabelTTF>(kCountdownTag)
        ->setString(formatText("%d:%02d", seconds / 60, seconds % 60));
}
