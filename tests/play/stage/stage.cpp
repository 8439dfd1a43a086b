#include "play/stage/stage.h"

#include <algorithm>
#include <mutex>

#include "engine/scene/composed_actions.h"
#include "engine/scene/director.h"
#include "engine/scene/interval_actions.h"
#include "play/stage/dialog.h"
#include "play/stage/media.h"

namespace stage {

using namespace engine;

namespace {

constexpr float kSheetLeft = 12, kSheetBottom = 72, kTitleY = 532, kFooterY = 36;
constexpr float kDotGap = 14, kDotsWidth = 168, kArrowFromEdge = 40, kSlideSeconds = 0.3f;

}  // namespace

void Stage::open(std::size_t page, From from) {
    if (page >= pages().size()) return;
    s_page = page;
    s_from = from;
    replaceScene<Stage>();
}

void Stage::reopen() {
    if (const Stage* const stage = thisInstance()) open(stage->number_);
}

void Stage::initScene() {
    static std::once_flag once;
    std::call_once(once, prepareMedia);
    const std::size_t page = number_ = s_page;
    const PageEntry& entry = *pages()[page];
    const Size screen = Director::shared().getWinSize();
    setKeypadEnabled(true);

    if (Sprite* const sky = Sprite::create("stage_sky.png")) {
        sky->setScaleX(screen.width / sky->getContentSize().width);
        sky->setPosition(screen.width / 2, screen.height / 2);
        addChild(sky);
    }
    const auto addPicture = [this](const char* picture, const Point& anchor, const Point& place) {
        Sprite* const sprite = Sprite::create(picture);
        if (!sprite) return;
        sprite->setAnchorPoint(anchor);
        sprite->setPosition(place);
        addChild(sprite);
    };
    addPicture("stage_clouds.png", {0, 1}, {0, screen.height});
    addPicture("stage_hills.png", {0, 0}, {0, 0});

    TextLabel* const shadow = text(translate(entry.title), 24, {18, 62, 130});
    shadow->setPosition(screen.width / 2, kTitleY - 1.5f);
    shadow->setOpacity(150);
    addChild(shadow);
    TextLabel* const title = text(translate(entry.title), 24, kWhite);
    title->setPosition(screen.width / 2, kTitleY);
    addChild(title);

    const float steps = std::max(float(pages().size()) - 1, 1.0f);
    const float gap = std::min(kDotGap, kDotsWidth / steps), first = screen.width / 2 - gap * steps / 2;
    for (std::size_t i = 0; i < pages().size(); ++i) {
        Sprite* const dot = Sprite::create("stage_dot.png");
        if (!dot) break;
        dot->setPosition(first + gap * float(i), kFooterY);
        dot->setScale(i == page ? 1.0f : 0.6f);
        dot->setOpacity(i == page ? 255 : 150);
        addChild(dot);
    }
    std::vector<MenuItem*> arrows;
    if (page > 0) arrows.push_back(arrow(false));
    if (page + 1 < pages().size()) arrows.push_back(arrow(true));
    addChild(menu(arrows));

    Node* const sheet = Node::create();
    sheet->addChild(stretched("stage_panel.png", {Page::kWidth, Page::kHeight}));
    sheet->addChild(entry.make());
    addChild(sheet);
    sheet->setPosition(kSheetLeft, kSheetBottom);
    if (s_from != From::Nowhere) {
        sheet->setPositionX(s_from == From::Right ? screen.width : -screen.width);
        sheet->runAction(
            EaseExponentialOut::create(MoveTo::create(kSlideSeconds, {kSheetLeft, kSheetBottom})));
    }
}

MenuItem* Stage::arrow(bool forward) {
    const auto picture = [forward](const char* name) {
        Sprite* sprite = Sprite::create(name);
        if (!sprite) sprite = Sprite::create();
        sprite->setFlipX(!forward);
        return sprite;
    };
    MenuItem* const arrow =
        MenuItemSprite::create(picture("stage_arrow.png"), picture("stage_arrow_pressed.png"), nullptr,
                               MenuItem::Handler(this, forward ? &Stage::showNext : &Stage::showPrevious));
    const float width = Director::shared().getWinSize().width;
    arrow->setPosition(forward ? width - kArrowFromEdge : kArrowFromEdge, kFooterY);
    return arrow;
}

void Stage::showPrevious(Object*) {
    playSound("stage_tap.ogg");
    open(number_ - 1, From::Left);
}
void Stage::showNext(Object*) {
    playSound("stage_tap.ogg");
    open(number_ + 1, From::Right);
}

void Stage::keyBackClicked() {
    if (Dialog::isOpen()) return;
    if (number_ > 0) return open(number_ - 1, From::Left);
    Dialog::open(translate({"Leave?", "ออกจากเกม?"}),
                 translate({"Do you want to close the game?", "ต้องการปิดเกมหรือไม่"}),
                 translate({"Leave", "ออก"}), translate({"Stay", "อยู่ต่อ"}), {this, &Stage::leave});
}

void Stage::leave(Dialog* dialog) {
    if (dialog->getAnswer() == Dialog::Yes) Director::shared().end();
}

void Stage::callBackForApplicationDidEnterBackground() {
    setSoundInBackground(true);
}

void Stage::callBackForApplicationWillEnterForeground() {
    setSoundInBackground(false);
}

}  // namespace stage

using stage::Stage;
SCENE_DOOR(Stage)
