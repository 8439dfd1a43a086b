#include "app/views/string_list_layer.h"

#include "app/widgets/colors.h"
#include "app/widgets/screen.h"
#include "framework/media/ui/line_list_views.h"

using namespace engine;
using tamselApp::ui::QXVerticalListView;

namespace {

constexpr ColorA kBackground = screen::nightSkyColor(250);  // nearly opaque, to hide the text below
constexpr float kMiddle = 160, kListBottom = 60, kListHeight = 440;

}  // namespace

StringListLayer* StringListLayer::create(const std::string& title, const std::vector<std::string>& strings) {
    return createWith<StringListLayer>([&](StringListLayer& layer) {
        if (!layer.init()) return false;
        layer.setup(title, strings);
        return true;
    });
}

bool StringListLayer::init() {
    return initWithColor(kBackground, screen::size().width, screen::size().height);
}

void StringListLayer::setup(const std::string& title, const std::vector<std::string>& strings) {
    createParts_ListView(strings, kListHeight);
    createParts_Title(title);
    createParts_CloseButton();
}

void StringListLayer::createParts_ListView(const std::vector<std::string>& strings, float height) {
    constexpr float kFontSize = 15, kLineWidth = 300, kLeftMargin = 10;
    constexpr float kLineHeight = 20;  // leaves room for Thai vowel and tone marks
    const float width = screen::size().width;
    QXVerticalListView* const list = QXVerticalListView::create({width, height}, false);
    list->marginLeft = kLeftMargin;
    for (const std::string& text : strings) {
        ZQLabelTTF* const line = ZQLabelTTF::create(text, kGameFont, kFontSize, {width, kLineHeight});
        line->setMaxWidth(kLineWidth);
        list->addItem(line);
    }
    screen::add(this, list, {.at = {0, kListBottom}});
    list->updateVisibleAllItems();
}

void StringListLayer::createParts_Title(const std::string& title) {
    Sprite* const plate = screen::addPicture(
        this, "cmn_title_main.png", {.at = {kMiddle, kListBottom + kListHeight}, .anchor = screen::kBottom});
    screen::addLabel(plate, title, {.size = 13, .maxWidth = 190}, {.at = {screen::centre().x, 15}});
}

void StringListLayer::createParts_CloseButton() {
    Node* const part = screen::add(this, Node::create(), {.at = {kMiddle, kListBottom}});
    Menu* const menu = screen::addMenu(part);
    screen::addPicture(part, "cmn_popup_line.png", {.anchor = screen::kTop, .scale = 1.5f});
    screen::addButton(menu, "cmn_btn_close.png", {this, &StringListLayer::pushCloseButton}, {.at = {0, -30}});
}

void StringListLayer::pushCloseButton(Object*) {
    if (onClose_) onClose_(this);
    removeFromParent();
}
