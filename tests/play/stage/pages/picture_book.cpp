#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "framework/media/ui/pager.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;
using namespace tamselApp::ui;

// A story told in pictures. It starts again after the last picture.
class PictureBookPage : public Page, private QXPagerEventListener {
    void build() override {
        constexpr Words kStory[] = {
            {"Pip wakes up with the sun.", "เช้านี้ปิ๊ปตื่นแต่เช้าตรู่"},
            {"The mangoes are ripe at last!", "มะม่วงสุกเสียที!"},
            {"Then the rain comes. It rains all day.", "แล้วฝนก็มา ฝนตกทั้งวัน"},
            {"Pip finds half a melon and sails home.", "ปิ๊ปพบแตงโมครึ่งลูก แล้วล่องเรือกลับบ้าน"},
            {"Good night, Pip. What will tomorrow bring?", "ราตรีสวัสดิ์ ปิ๊ป พรุ่งนี้จะเป็นอย่างไรนะ"},
        };
        QXHorizontalPager* const pager = QXHorizontalPager::create({kWidth - 24, kPageHeight}, true);
        for (std::size_t i = 0; i < std::size(kStory); ++i) pager->addItem(picture(i, translate(kStory[i])));
        pager->registerEventListener(this);
        add(pager, 12, 72);
        pager->getListView()->updateVisibleAllItems();

        constexpr float kGap = 22;
        for (std::size_t i = 0; i < std::size(kStory); ++i) {
            Sprite* const mark = Sprite::create("stage_dot.png");
            if (!mark) return;
            marks_.push_back(add(mark, kMiddle + kGap * (float(i) - float(std::size(kStory) - 1) / 2), 50));
        }
        add(text(translate({"Swipe to turn the page.", "ปัดเพื่อพลิกหน้า"}), 13, kSoftInk), kMiddle, 26);
        showMark(0);
    }

    static Node* picture(std::size_t number, const std::string& words) {
        constexpr Point kPips[] = {{84, 150}, {84, 150}, {136, 152}, {136, 178}, {100, 142}};
        constexpr float kPictureMiddle = 214;
        Node* const page = Node::create();
        page->setContentSize({kWidth - 24, kPageHeight});
        const float middle = page->getContentSize().width / 2;
        if (Sprite* const scene = Sprite::create("stage_story_" + std::to_string(number + 1) + ".png")) {
            scene->setPosition(middle, kPictureMiddle);
            page->addChild(scene);
        }
        if (Sprite* const pip = Sprite::create("stage_pip.png")) {
            pip->setScale(0.75f);
            pip->setAnchorPoint({0.5f, 0});
            pip->setPosition(kPips[number]);
            page->addChild(pip);
            if (number == 4) pip->setColor({150, 160, 205});
            pip->runAction(RepeatForever::create(Sequence::create(
                {ScaleTo::create(0.9f, 0.78f, 0.72f), ScaleTo::create(0.9f, 0.74f, 0.77f)})));
        }
        if (Sprite* const boat = number == 3 ? Sprite::create("stage_boat.png") : nullptr) {
            boat->setPosition(middle, 166);
            page->addChild(boat);
        }
        TextLabel* const story = text(words, 16, kInk, page->getContentSize().width - 40);
        story->setPosition(middle, 64);
        page->addChild(story);
        return page;
    }

    void pageIndexChanged(QXPager*, unsigned, unsigned index) override { showMark(index); }
    void showMark(unsigned index) {
        for (unsigned i = 0; i < marks_.size(); ++i) {
            marks_[i]->setColor(i == index ? kOrange : Color{190, 202, 212});
            marks_[i]->setScale(i == index ? 1.1f : 0.8f);
        }
    }

    static constexpr float kPageHeight = 330;
    std::vector<Sprite*> marks_;
};

const PageEntry entry{100, {"Picture book", "หนังสือภาพ"}, makePage<PictureBookPage>};

}  // namespace
}  // namespace stage
