#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "framework/media/ui/grid_list_views.h"
#include "play/stage/page.h"
#include "play/stage/scrolling.h"

namespace stage {
namespace {

using namespace engine;
using namespace tamselApp::ui;

constexpr unsigned kColumns = 4, kStickers = 30;

// A grid of stickers. Each sticker is pale until it is tapped.
class AlbumPage : public Page, private QXListViewEventListener {
    void build() override {
        constexpr const char* kPictures[] = {"stage_mango.png", "stage_berry.png", "stage_apple.png",
                                             "stage_lime.png",  "stage_plum.png",  "stage_melon.png",
                                             "stage_star.png"};
        constexpr float kCell = 57, kPicture = 40;
        constexpr int kGap = 7;
        found_ = add(text("", 15, kOrange), kMiddle, kHeight - 28);
        const Size size{kColumns * kCell + (kColumns - 1) * kGap + 14, 360};
        QXVerticalMultiColumnView* const list = QXVerticalMultiColumnView::create(size, kColumns);
        list->itemIntervalV = list->itemIntervalH = kGap;
        for (unsigned i = 0; i < kStickers; ++i) {
            Node* const cell = Node::create();
            cell->setContentSize({kCell, kCell});
            cell->addChild(stretched("stage_tile.png", cell->getContentSize()));
            if (Sprite* const sticker = Sprite::create(kPictures[i % std::size(kPictures)])) {
                sticker->setScale(kPicture / sticker->getContentSize().height);
                sticker->setPosition(kCell / 2, kCell / 2);
                sticker->setColor({120, 140, 165});
                sticker->setOpacity(60);
                cell->addChild(sticker, 0, kSticker);
            }
            list->addItem(cell);
        }
        list->registerEventListener(this);
        add(list, (kWidth - size.width) / 2 + 4, 14);
        list->updateVisibleAllItems();
        addScrollBar(list, list->getScrollView());
        showCount();
    }

    void itemTouchSelected(QXListView*, QXListViewEventArgs* args) override {
        auto* const sticker =
            args->item ? dynamic_cast<Sprite*>(args->item->getNode()->getChildByTag(kSticker)) : nullptr;
        if (!sticker || sticker->getOpacity() == 255) return;
        playSound("stage_tap.ogg");
        sticker->setColor(kWhite);
        sticker->setOpacity(255);
        const float scale = sticker->getScale();
        sticker->runAction(
            Sequence::create({ScaleTo::create(0.1f, scale * 1.3f), ScaleTo::create(0.15f, scale)}));
        if (++count_ == kStickers) playSound("stage_cheer.ogg");
        showCount();
    }

    void showCount() {
        const std::string words = count_ == 0
                                      ? translate({"Tap the stickers to collect them.", "แตะสติกเกอร์เพื่อสะสม"})
                                      : translate({"Collected: ", "สะสมแล้ว: "}) + std::to_string(count_) +
                                            " / " + std::to_string(kStickers);
        found_->setString(words.c_str());
    }

    static constexpr int kSticker = 1;
    TextLabel* found_ = nullptr;
    unsigned count_ = 0;
};

const PageEntry entry{90, {"Sticker album", "สมุดสติกเกอร์"}, makePage<AlbumPage>};

}  // namespace
}  // namespace stage
