#include "app/chrome/quest_sub_title_bar.h"

#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

namespace {

constexpr float kAboveCentre = 178;
constexpr Point kAboveDecoration{0, 7};
constexpr screen::LabelStyle kTitle{.size = 16, .maxWidth = 170};

}  // namespace

QuestSubTitleBar* QuestSubTitleBar::create() {
    return createWith<QuestSubTitleBar>([](Layer& bar) { return bar.init(); });
}

float QuestSubTitleBar::getViewPositionY() {
    return screen::centre().y + kAboveCentre;
}

void QuestSubTitleBar::showSubTitle(const std::string& text, bool decorated) {
    Sprite* const plate = screen::addPicture(this, decorated ? "qst_title_bg_decor.png" : "qst_title_bg.png",
                                             {.at = {screen::centre().x, getViewPositionY()}});
    screen::addLabel(plate, text, kTitle,
                     {.at = screen::middleOf(plate) + (decorated ? kAboveDecoration : Point{})});
    UIAnimation::slidIn(plate, UIAnimation::kLeft);
}
