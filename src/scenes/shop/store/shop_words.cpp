#include "scenes/shop/store/shop_words.h"

#include "app/widgets/screen.h"

using namespace engine;

namespace shop {

void writeLine(Node* content, float y, const std::vector<Phrase>& phrases) {
    float x = 0;
    for (const auto& [text, color] : phrases) {
        const Node* const label = screen::addLabel(content, text, {.size = kFontSize, .color = color},
                                                   {.at = {x, y}, .anchor = screen::kBottomLeft});
        x += label->getContentSize().width;
    }
}

Layer* addContent(QuibDialog* dialog) {
    constexpr Point kPlace{40, 279};
    constexpr int kOverFrame = 2;
    return screen::add(dialog, Layer::create(), {.at = kPlace, .z = kOverFrame});
}

}  // namespace shop
