#include "app/decks/unit_deck_page_index_layer.h"

#include "app/widgets/screen.h"

using namespace engine;

namespace {

constexpr float kSpacing = 15, kOffsetUp = 0.8f;
constexpr int kMiddlePage = 2;

}  // namespace

UnitDeckPageIndexLayer* UnitDeckPageIndexLayer::create() {
    return createWith<UnitDeckPageIndexLayer>([](Layer& made) { return made.init(); });
}

bool UnitDeckPageIndexLayer::init() {
    if (!Layer::init()) return false;
    Node* const row = screen::addPicture(this, "cmn_page_dot_base.png");
    setContentSize(row->getContentSize());
    current_ = screen::addPicture(row, "cmn_page_dot_current.png");
    setPage(0);
    return true;
}

void UnitDeckPageIndexLayer::setPage(int index) {
    const Point fromMiddle{static_cast<float>(index - kMiddlePage) * kSpacing, kOffsetUp};
    current_->setPosition(screen::middleOf(current_->getParent()) + fromMiddle);
}
