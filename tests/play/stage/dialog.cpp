#include "play/stage/dialog.h"

#include "engine/scene/composed_actions.h"
#include "engine/scene/director.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

namespace stage {

using namespace engine;

namespace {

constexpr int kInFront = 1000, kPriority = -1000;
constexpr float kWidth = 264, kMargin = 20, kButtonHeight = 42;
constexpr unsigned char kShade = 130;

int openDialogs = 0;

}  // namespace

bool Dialog::isOpen() {
    return openDialogs > 0;
}

Dialog* Dialog::open(const std::string& title, const std::string& question, const std::string& yes,
                     const std::string& no, Answered answered) {
    Dialog* const dialog =
        createWith<Dialog>([&](Dialog& dialog) { return dialog.build(title, question, yes, no); });
    dialog->answered_ = answered;
    Director::shared().getRunningScene()->addChild(dialog, kInFront);
    return dialog;
}

bool Dialog::build(const std::string& title, const std::string& question, const std::string& yes,
                   const std::string& no) {
    const Size screen = Director::shared().getWinSize();
    if (!initWithColor({12, 34, 66, 0}, screen.width, screen.height)) return false;
    setTouchMode(TouchMode::OneByOne);
    setTouchPriority(kPriority);
    setTouchEnabled(true);
    setKeypadEnabled(true);

    TextLabel* const head = text(title, 19, kBlue);
    TextLabel* const words = text(question, 14, kInk, kWidth - 2 * kMargin);
    const Size size{kWidth, words->getContentSize().height + head->getContentSize().height + kButtonHeight +
                                3.4f * kMargin};
    const float left = (screen.width - size.width) / 2, bottom = (screen.height - size.height) / 2;

    window_ = Layer::create();  // scaled up from the centre of the screen
    NinePartSprite* const sheet = stretched("stage_panel.png", size);
    sheet->setPosition(left, bottom);
    window_->addChild(sheet);
    head->setPosition(screen.width / 2,
                      bottom + size.height - kMargin - head->getContentSize().height / 2 + 2);
    window_->addChild(head);
    words->setPosition(screen.width / 2,
                       bottom + kButtonHeight + 1.9f * kMargin + words->getContentSize().height / 2);
    window_->addChild(words);

    const Size wide{no.empty() ? 140.0f : 106.0f, kButtonHeight};
    std::vector<MenuItem*> items;
    if (!no.empty()) items.push_back(button(no, wide, {this, &Dialog::pressNo}, ButtonStyle::Calm));
    items.push_back(button(yes, wide, {this, &Dialog::pressYes}));
    menu_ = Menu::create(items);
    menu_->setTouchPriority(kPriority - 1);
    menu_->alignItemsHorizontally(12);
    menu_->setPosition(screen.width / 2, bottom + kMargin + kButtonHeight / 2);
    window_->addChild(menu_);
    addChild(window_);

    window_->setScale(0);
    window_->runAction(EaseBackOut::create(ScaleTo::create(0.25f, 1)));
    runAction(FadeTo::create(0.2f, kShade));
    return true;
}

void Dialog::enter() {
    ColorLayer::enter();
    ++openDialogs;
}

void Dialog::exit() {
    --openDialogs;
    ColorLayer::exit();
}

void Dialog::close(Answer answer) {
    if (std::exchange(closing_, true)) return;
    answer_ = answer;
    menu_->setEnabled(false);
    window_->stopAllActions();
    stopAllActions();
    window_->runAction(EaseBackIn::create(ScaleTo::create(0.2f, 0)));
    runAction(
        Sequence::create({FadeTo::create(0.2f, 0), Call::create(Callback<void()>(this, &Dialog::finish))}));
}

void Dialog::finish() {
    const Ref<Dialog> alive(this);
    removeFromParent();
    answered_(this);
}

}  // namespace stage
