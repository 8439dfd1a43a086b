#include "play/stage/page.h"

#include <algorithm>

namespace stage {

bool Page::init() {
    if (!Layer::init()) return false;
    setContentSize({kWidth, kHeight});
    build();
    return true;
}

void Page::caption(const Words& words, float y) {
    engine::TextLabel* const label = text(translate(words), 15, kSoftInk);
    label->setAnchorPoint({0, 0.5f});
    add(label, 20, y);
}

std::vector<const PageEntry*>& pages() {
    static std::vector<const PageEntry*> pages;
    return pages;
}

PageEntry::PageEntry(int itsPlace, Words itsTitle, Page* (*itsMake)())
    : place(itsPlace), title(itsTitle), make(itsMake) {
    const auto next = std::ranges::upper_bound(pages(), place, {}, &PageEntry::place);
    pages().insert(next, this);
}

}  // namespace stage
