#include "scenes/boot/title/title_submenu_layer.h"

#include "app/dialogs/common_popup_layer.h"
#include "app/widgets/screen.h"

using namespace engine;
using namespace tamselApp::ui;

namespace {

constexpr struct {
    TitleSubmenuLayer::Entry entry;
    const char* picture;
} kRows[] = {
    {TitleSubmenuLayer::kTransfer, "menu_btn_transfer.png"},
    {TitleSubmenuLayer::kResetResources, "menu_btn_top_0018.png"},
    {TitleSubmenuLayer::kContact, "menu_btn_top_0020.png"},
    {TitleSubmenuLayer::kLanguage, "menu_btn_top_0050.png"},
    {TitleSubmenuLayer::kClose, "menu_btn_top_00112.png"},
};
constexpr float kHeadingFromTop = 35, kRowWidth = 260, kMargin = 30;

}  // namespace

TitleSubmenuLayer* TitleSubmenuLayer::create(CommonPopupContentLayerDelegate* listener) {
    return createWith<TitleSubmenuLayer>([listener](TitleSubmenuLayer& layer) {
        layer.listener_ = listener;
        return layer.init();
    });
}

bool TitleSubmenuLayer::init() {
    if (!Layer::init()) return false;
    showBG();
    showMenuLine();
    return true;
}

void TitleSubmenuLayer::showBG() {
    screen::addPicture(this, "support_bg.jpg", {.at = screen::centre()});
    screen::addPicture(this, "support_title_main.png",
                       {.at = {screen::centre().x, screen::size().height - kHeadingFromTop}, .z = 2});
}

void TitleSubmenuLayer::showMenuLine() {
    QXVerticalListView* const list = setDefaultQXListView();
    const Point place{(screen::size().width - kRowWidth) / 2,
                      screen::size().height - list->getListSize().height - kMargin};
    list->marginTop = kMargin;
    list->marginBottom = kMargin - place.y;
    for (const auto& row : kRows) {
        ZQButton* const button = ZQButton::create(row.picture, {this, &TitleSubmenuLayer::pushedButton});
        if (!button) continue;
        button->setAnchorPoint(screen::kBottomLeft);
        button->setTag(row.entry);
        list->addItem(button);
    }
    list->registerEventListener(this);
    screen::add(this, list, {.at = place, .z = 1})->updateVisibleAllItems();
}

void TitleSubmenuLayer::itemTouchSelected(QXListView*, QXListViewEventArgs* args) {
    if (auto* const button = dynamic_cast<ZQButton*>(args->item->getNode())) button->activate();
}

void TitleSubmenuLayer::pushedButton(Object* sender) {
    listener_->popupButtonPressed(static_cast<Node*>(sender)->getTag());
}
