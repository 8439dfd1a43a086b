#include <algorithm>

#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "framework/media/ui/line_list_views.h"
#include "play/stage/page.h"
#include "play/stage/scrolling.h"

namespace stage {
namespace {

using namespace engine;
using namespace tamselApp::ui;

struct Fruit {
    const char* picture;
    Words name, words;
};
constexpr Fruit kFruits[] = {
    {"stage_apple.png", {"Apple", "แอปเปิล"}, {"Crunchy.", "กรุบกรอบ"}},
    {"stage_mango.png",
     {"Mango", "มะม่วง"},
     {"Best with sticky rice, on a warm evening, with somebody you like.",
      "อร่อยที่สุดกับข้าวเหนียว ในเย็นวันที่อากาศอุ่น ๆ กับคนที่คุณชอบ"}},
    {"stage_plum.png",
     {"Plum", "ลูกพลัม"},
     {"Falls from the tree when it is ready, not before.", "สุกเมื่อไรก็ร่วงจากต้นเมื่อนั้น"}},
    {"stage_lime.png", {"Lime", "มะนาว"}, {"Makes a funny face.", "กินแล้วหน้าเบี้ยว"}},
    {"stage_melon.png",
     {"Watermelon", "แตงโม"},
     {"Half of it is a snack, the other half is a boat. Pip has tried both.",
      "ครึ่งหนึ่งเป็นของว่าง อีกครึ่งเป็นเรือ ปิ๊ปลองมาแล้วทั้งสองอย่าง"}},
    {"stage_berry.png", {"Berries", "เบอร์รี"}, {"They only come in threes.", "มาทีละสามลูกเสมอ"}},
    {"stage_star.png", {"Star", "ดาว"}, {"Not a fruit. Please do not eat.", "ไม่ใช่ผลไม้ กรุณาอย่ากิน"}},
    {"stage_pip.png",
     {"Pip", "ปิ๊ป"},
     {"Nobody knows what kind of fruit Pip is. Not even Pip.", "ไม่มีใครรู้ว่าปิ๊ปเป็นผลไม้อะไร แม้แต่ปิ๊ปเอง"}},
};

class RowsPage : public Page {
    // A row that is as tall as its text. Tapping it marks the row.
    class Row : public QXListViewItem {
    public:
        static constexpr float kWidth = 250;

        Row(const Fruit& fruit, RowsPage* page) : page_(page) {
            constexpr float kTextLeft = 62, kTextWidth = 144, kLeast = 62, kMargin = 12, kNameHeight = 18;
            TextLabel* const words =
                text(translate(fruit.words), 13, kSoftInk, kTextWidth, TextAlignment::Left);
            const float height = std::max(kLeast, words->getContentSize().height + kNameHeight + 2 * kMargin);
            Node* const node = Node::create();
            node->setContentSize({kWidth, height});
            node->addChild(tile_ = stretched("stage_tile.png", node->getContentSize()));
            if (Sprite* const picture = Sprite::create(fruit.picture)) {
                picture->setScale(40 / picture->getContentSize().height);
                picture->setPosition(34, height / 2);
                node->addChild(picture);
            }
            TextLabel* const name = text(translate(fruit.name), 15, kInk);
            name->setAnchorPoint({0, 0.5f});
            name->setPosition(kTextLeft, height - kMargin - kNameHeight / 2);
            node->addChild(name);
            words->setAnchorPoint({0, 1});
            words->setPosition(kTextLeft, height - kMargin - kNameHeight);
            node->addChild(words);
            if ((star_ = Sprite::create("stage_star.png"))) {
                star_->setPosition(kWidth - 22, height / 2);
                node->addChild(star_);
                showStar();
            }
            setNode(node);
        }

        void itemTouchBegan(QXListView*, QXListViewItemEventArgs*) override {
            tile_->setColor({214, 228, 240});
        }
        void itemTouchMoved(QXListView*, QXListViewItemEventArgs*) override { tile_->setColor(kWhite); }
        void itemTouchEnded(QXListView*, QXListViewItemEventArgs*) override { tile_->setColor(kWhite); }
        void itemTouchCancelled(QXListView*, QXListViewItemEventArgs*) override { tile_->setColor(kWhite); }
        void itemTouchSelected(QXListView*, QXListViewItemEventArgs*) override {
            playSound("stage_tap.ogg");
            marked_ = !marked_;
            showStar();
            if (marked_ && star_)
                star_->runAction(
                    Sequence::create({ScaleTo::create(0.1f, 1.1f), ScaleTo::create(0.15f, kStarScale)}));
            page_->count(marked_ ? 1 : -1);
        }

    private:
        static constexpr float kStarScale = 0.75f;
        void showStar() {
            if (!star_) return;
            star_->stopAllActions();
            star_->setScale(kStarScale);
            star_->setColor(marked_ ? kWhite : Color{150, 165, 180});
            star_->setOpacity(marked_ ? 255 : 70);
        }

        RowsPage* const page_;
        NinePartSprite* tile_ = nullptr;
        Sprite* star_ = nullptr;
        bool marked_ = false;
    };

    void build() override {
        counted_ = add(text("", 15, kOrange), kMiddle, kHeight - 28);
        QXVerticalListView* const list = QXVerticalListView::create({Row::kWidth + 14, 360}, false);
        list->itemIntervalV = 8;
        list->marginTop = list->marginBottom = 2;
        for (const Fruit& fruit : kFruits) list->addItem(new Row(fruit, this));
        add(list, 18, 14);
        list->updateVisibleAllItems();
        addScrollBar(list, list->getScrollView());
        count(0);
    }

    void count(int more) {
        marked_ += more;
        const std::string words = marked_ == 0
                                      ? translate({"Tap what you like best.", "แตะสิ่งที่คุณชอบที่สุด"})
                                      : translate({"You like: ", "คุณชอบ: "}) + std::to_string(marked_);
        counted_->setString(words.c_str());
    }

    TextLabel* counted_ = nullptr;
    int marked_ = 0;
};

const PageEntry entry{80, {"Rows", "รายการ"}, makePage<RowsPage>};

}  // namespace
}  // namespace stage
