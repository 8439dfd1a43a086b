#include "battle/results/user_resulst_drop_layer.h"

#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"

using namespace engine;

namespace BattleResultParts {
namespace {

constexpr int kColumns = 5, kRows = 6;

float cell() {
    return screen::size().width / (kColumns + 1);
}

}  // namespace

UserResulstDropLayer* UserResulstDropLayer::create(const Icons& units, const Icons& treasures) {
    return createWith<UserResulstDropLayer>([&](UserResulstDropLayer& layer) {
        if (!layer.init()) return false;
        layer.addPage();
        layer.addRows(units);
        if (!units.empty() && !treasures.empty()) layer.addDivider();
        layer.addRows(treasures);
        return true;
    });
}

void UserResulstDropLayer::addPage() {
    mPages.push_back({screen::add(this, Node::create(), {.hidden = !mPages.empty()})});
}

void UserResulstDropLayer::addRows(const Icons& icons) {
    for (std::size_t index = 0; index < icons.size(); ++index) {
        const std::size_t column = index % kColumns;
        if (column == 0 && mPages.back().rows == kRows) addPage();
        Page& page = mPages.back();
        if (column == 0) {
            ++page.rows;
            page.bottom -= cell();
        }
        page.icons.push_back(screen::add(page.node, icons[index],
                                         {.at = {cell() * static_cast<float>(column + 1), page.bottom}}));
    }
}

// Adds a dividing line below the last row, and increases the distance to the next row.
void UserResulstDropLayer::addDivider() {
    const float toEachRow = 0.7f * cell();
    Page& page = mPages.back();
    if (page.rows == kRows) return;
    screen::addPicture(page.node, "rst_line.png", {.at = {screen::centre().x, page.bottom - toEachRow}});
    page.bottom -= 2 * toEachRow - cell();
}

void UserResulstDropLayer::appearUnitCurrentLayer() {
    mIsOpening = true;
    openInTurn(mPages[mCurrentPage].icons);
}

void UserResulstDropLayer::appearEnd() {
    if (mCurrentPage + 1 < mPages.size())
        UIAnimation::slidOut(mPages[mCurrentPage++].node, screen::call([this] { slideInDropUnits(); }));
    else
        screen::after(this, pauseAfterLastReward(), [this] { mIsOpening = false; });
}

void UserResulstDropLayer::fourceAllAppear() {
    mIsOpening = false;
    for (DropIcon* const icon : mPages[mCurrentPage].icons) {
        if (icon->isNew() && !icon->isAppear()) {
            mIsOpening = true;
            return icon->appear();
        }
        icon->mAppearEndHandler = nullptr;
        icon->fourceAppear();
        icon->appear();  // only marks the icon as opened, so that the chain doesn't wait for it
    }
}

void UserResulstDropLayer::slideInDropUnits() {
    Node* const page = mPages[mCurrentPage].node;
    page->setVisible(true);
    UIAnimation::slidIn(page, screen::call([this] { appearUnitCurrentLayer(); }));
}

}  // namespace BattleResultParts
