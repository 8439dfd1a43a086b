#include "battle/view/battle_log_layer.h"

#include "app/widgets/screen.h"

using namespace engine;

namespace {

Node* createListItem(const std::string& text) {
    constexpr float kFontSize = 10;
    Node* const row = ZQLabelTTF::create(text, kGameFont, kFontSize, {}, TextAlignment::Left);
    row->setAnchorPoint(screen::kBottomLeft);
    return row;
}

}  // namespace

BattleLogLayer* BattleLogLayer::create() {
    return createWith<BattleLogLayer>([](BattleLogLayer& layer) { return layer.init(); });
}

BattleLogLayer* BattleLogLayer::create(const ColorA& color, float width, float height) {
    return createWith<BattleLogLayer>(
        [&](BattleLogLayer& layer) { return layer.initWithColor(color, width, height); });
}

int BattleLogLayer::addLog(const BattleLog& entry) {
    log_.push_back(entry);
    return getLogSize();
}

bool BattleLogLayer::show(const BattleLogList& log) {
    if (log.empty() || !getParent()) return false;
    if (!list_) list_ = screen::add(this, tamselApp::ui::QXVerticalListView::create(getContentSize(), false));
    list_->clearListItem(true);
    for (const BattleLog& entry : log) list_->addItem(createListItem(entry.getLogString()));
    list_->updateVisibleAllItems();
    return true;
}
