// The content of a cell in the unit table.
#include "app/widgets/screen.h"
#include "client/storage/zq_database_manager.h"
#include "scenes/unit/table/unit_sort.h"
#include "scenes/unit/table/unit_table_layer.h"

using namespace engine;

namespace {

enum Tag { kStatusFrameTag = 0, kLevelTextTag = 0, kLevelFrameTag = 1, kStatusLabelTag = 2 };
constexpr float kSpareHeight = 5, kMaxValueWidth = 40;

}  // namespace

UnitTableLayer::Item* UnitTableLayer::Item::create(const UserCardInfo& unit) {
    return createWith<Item>([&](Item& item) { return item.init(unit); });
}

bool UnitTableLayer::Item::init(const UserCardInfo& unit) {
    icon_ = UnitIconFactory::createIcon(unit);
    statusFrame_ = Sprite::create("unit_flame_status_v_2_1_0.png");
    levelFrame_ = UnitIconFactory::createLevelFrame(unit.level, unit.card_id);
    if (!icon_ || !statusFrame_ || !levelFrame_) return false;

    const Size icon = icon_->getContentSize();
    const float levelHeight = levelFrame_->getContentSize().height;
    setContentSize({icon.width, icon.height + levelHeight + kSpareHeight});
    screen::add(this, icon_, {.at = {icon.width / 2, icon.height}});
    screen::add(this, statusFrame_,
                {.at = {icon.width / 2, (icon.height - levelHeight) / 2}, .tag = kStatusFrameTag});

    const Point middle = screen::middleOf(statusFrame_);
    screen::add(statusFrame_, levelFrame_, {.at = middle, .tag = kLevelFrameTag});
    statusLabel_ = screen::addLabel(statusFrame_, "", {.size = 12},
                                    {.at = middle, .tag = kStatusLabelTag, .hidden = true});
    return true;
}

void UnitTableLayer::Item::startStatusAnimation(float clock) {
    stopStatusAnimation();
    const auto writeValue = UnitSort::labelWriterOf(ZQDatabaseManager::getInstance()->getUnitSortType());
    if (!writeValue) return;
    writeValue(statusLabel_, getCard());
    statusLabel_->setMaxWidth(kMaxValueWidth);
    statusLabel_->setVisible(true);
    startAlternateFirst(levelFrame_, clock);
    startAlternateSecond(statusLabel_, clock);
}

void UnitTableLayer::Item::stopStatusAnimation() {
    UnitStatusActionHandler::stopAllActions(statusFrame_);
    statusLabel_->setVisible(false);
}

void UnitTableLayer::Item::setColorStatusFrame(const Color& color) {
    statusFrame_->setColor(color);
    levelFrame_->setColor(color);
    levelFrame_->getChildByTag<ZQLabelTTF>(kLevelTextTag)->setColor(color);
    statusLabel_->setColor(color);
}
