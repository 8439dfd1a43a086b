#include "phone/window/overlay.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/view.h"
#include "engine/nodes/clip.h"
#include "engine/nodes/nine_part_sprite.h"
#include "engine/scene/layer.h"
#include "engine/text/text_label.h"
#include "phone/window/page_loader.h"

namespace phone::window {

using namespace engine;

namespace {

constexpr float kBarHeight = 26, kMargin = 10, kToastHeight = 86;  // points
constexpr std::size_t kMostParagraphs = 300;
constexpr Color kInk{45, 50, 60}, kGrey{110, 118, 130}, kLinkBlue{20, 90, 200};

// The store's sheet rises from the lower edge. Points.
constexpr float kSheetHeight = 226, kSheetMargin = 20, kButtonHeight = 44, kButtonGap = 12;
constexpr Color kStoreGreen{24, 128, 92};

struct StoreWords {
    const char *store, *notice, *cancel, *buy;
};
constexpr StoreWords kStoreInEnglish{"Store", "This is play money. Nothing real is charged.", "Cancel",
                                     "Buy"};
constexpr StoreWords kStoreInThai{"ร้านค้า", "นี่คือเงินสมมติ ไม่มีการเรียกเก็บเงินจริง", "ยกเลิก", "ซื้อ"};

// A white box with round corners to tint and stretch; twelve pixels of radius.
Texture* roundBox() {
    constexpr int kSize = 32;
    constexpr float kRadius = 12;
    if (Texture* const ready = TextureCache::shared().textureForKey("phone/round-box")) return ready;
    Image image;
    image.width = image.height = kSize;
    image.hasAlpha = true;
    const auto beyond = [](int at) {
        const float middle = float(at) + 0.5f;
        return std::max({kRadius - middle, middle - (kSize - kRadius), 0.0f});
    };
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            const float covered = std::clamp(kRadius + 0.5f - std::hypot(beyond(x), beyond(y)), 0.0f, 1.0f);
            image.pixels.insert(image.pixels.end(), {255, 255, 255, std::uint8_t(255 * covered)});
        }
    return TextureCache::shared().addImage(std::move(image), "phone/round-box");
}

NinePartSprite* box(const Rect& place, const Color& color, unsigned char opacity) {
    NinePartSprite* const sprite = NinePartSprite::create(roundBox());
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(place.origin);
    sprite->setContentSize(place.size);
    sprite->setColor(color);
    sprite->setOpacity(opacity);
    return sprite;
}

TextLabel* line(const std::string& text, float size, const Color& color, const Size& space = {},
                TextAlignment alignment = TextAlignment::Left) {
    TextLabel* const label = TextLabel::create(text, TextLabel::kDefaultFont, size, space, alignment);
    label->setColor(color);
    return label;
}

// Large enough for a finger.
Node* linkButton(const std::string& words, float width) {
    constexpr float kPadding = 9;
    TextLabel* const label = line(words, 13, kWhite, {width - 2 * kPadding, 0}, TextAlignment::Center);
    const float height = label->getContentSize().height + 2 * kPadding;
    Node* const button = Node::create();
    button->setContentSize({width, height});
    button->addChild(box({0, 0, width, height}, kLinkBlue, 255));
    label->setPosition(width / 2, height / 2);
    button->addChild(label);
    return button;
}

Rect toPoints(const device::Rectangle& pixels) {
    const View& view = View::shared();
    const Point low = view.pixelsToPoints({pixels.x, pixels.y + pixels.height});
    const Point high = view.pixelsToPoints({pixels.x + pixels.width, pixels.y});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::string stateOf(const device::WebPanel& panel) {
    using Load = device::WebPanel::Load;
    if (panel.load == Load::waiting || panel.load == Load::loading) return "…";
    if (panel.load == Load::refused) return "This page was not opened.";
    if (panel.text.empty())
        return panel.load == Load::failed ? "This page could not be loaded." : "(empty page)";
    return panel.text;
}

std::vector<std::string> paragraphsOf(const std::string& text) {
    std::vector<std::string> paragraphs(1);
    for (const char sign : text) {
        if (sign != '\n')
            paragraphs.back() += sign;
        else if (paragraphs.size() < kMostParagraphs)
            paragraphs.emplace_back();
        else
            break;
    }
    return paragraphs;
}

}  // namespace

void Overlay::draw() {
    if (!gl::isAvailable()) return;
    if (shown_ != phone_.screen.changes) build();
    if (!root_) return;
    Renderer::shared().setTransform(Affine());
    root_->visit();
    Renderer::shared().flush();
}

void Overlay::build() {
    const device::Screen& screen = phone_.screen;
    shown_ = screen.changes;
    root_.reset();
    const std::map<std::uint64_t, Scroll> before = std::exchange(scrolls_, {});
    const bool showsMovie = screen.movie && screen.movie->playing;
    if (screen.toast.empty() && screen.webViews.empty() && !showsMovie && !screen.payment && !screen.app)
        return;
    root_ = Node::create();

    for (const device::WebPanel& panel : screen.webViews) {
        root_->addChild(buildPage(panel));
        if (const auto old = before.find(panel.serial); old != before.end())
            scrollPage(panel.serial, old->second.offset * View::shared().getScale());
    }
    if (showsMovie) {
        Rect place = toPoints(screen.movie->rectangle);
        if (place.size.width <= 0 || place.size.height <= 0) place = Rect({}, View::shared().getDesignSize());
        ColorLayer* const dark = ColorLayer::create({0, 0, 0, 255}, place.size.width, place.size.height);
        dark->setPosition(place.origin);
        TextLabel* const name =
            line("▶  " + screen.movie->file, 13, kWhite, {place.size.width, 0}, TextAlignment::Center);
        name->setPosition(place.size.width / 2, place.size.height / 2);
        dark->addChild(name);
        root_->addChild(dark);
    }
    if (!screen.toast.empty()) {
        const Size window = View::shared().getDesignSize();
        TextLabel* text = line(screen.toast, 13, kWhite);
        const float widest = window.width - 60;
        if (text->getContentSize().width > widest)
            text = line(screen.toast, 13, kWhite, {widest, 0}, TextAlignment::Center);
        const Size size{text->getContentSize().width + 28, text->getContentSize().height + 16};
        root_->addChild(
            box({(window.width - size.width) / 2, kToastHeight, size.width, size.height}, {30, 34, 42}, 225));
        text->setPosition(window.width / 2, kToastHeight + size.height / 2);
        root_->addChild(text);
    }
    if (screen.payment) root_->addChild(buildPayment(*screen.payment));
    if (screen.app) root_->addChild(buildApp(*screen.app));
}

Rect Overlay::placeOf(StoreButton button) {
    const float width = (View::shared().getDesignSize().width - 2 * kSheetMargin - kButtonGap) / 2;
    const float left = kSheetMargin + (button == StoreButton::buy ? width + kButtonGap : 0);
    return {left, kSheetMargin, width, kButtonHeight};
}

Node* Overlay::buildPayment(const device::PaymentPanel& payment) const {
    const StoreWords& words = phone_.profile.language == "th" ? kStoreInThai : kStoreInEnglish;
    const Size window = View::shared().getDesignSize();
    const float left = kSheetMargin, right = window.width - kSheetMargin;
    Node* const all = ColorLayer::create({20, 24, 32, 170}, window.width, window.height);
    // `side`: 0 from this place on, 0.5 around it, 1 up to it.
    const auto write = [all](const std::string& text, float size, const Color& color, Point place,
                             float side) {
        TextLabel* const label = line(text, size, color);
        label->setAnchorPoint({side, 0.5f});
        label->setPosition(place);
        all->addChild(label);
    };
    const auto button = [&](StoreButton which, const char* text, const Color& face, const Color& ink) {
        const Rect place = placeOf(which);
        all->addChild(box(place, face, 255));
        write(text, 15, ink, {place.getMidX(), place.getMidY()}, 0.5f);
    };

    all->addChild(box({0, 0, window.width, kSheetHeight}, {252, 252, 250}, 255));
    write(words.store, 13, kStoreGreen, {left, 204}, 0);
    write(payment.title, 16, kInk, {left, 168}, 0);
    write(payment.description, 12, kGrey, {left, 144}, 0);
    write(payment.price, 15, kInk, {right, 168}, 1);
    all->addChild(box({left, 82, right - left, 36}, {255, 243, 208}, 255));
    write(words.notice, 11, {120, 84, 10}, {window.width / 2, 100}, 0.5f);
    button(StoreButton::cancel, words.cancel, {226, 230, 236}, kInk);
    button(StoreButton::buy, words.buy, kStoreGreen, kWhite);
    return all;
}

Node* Overlay::buildApp(const device::AppPanel& app) {
    constexpr float kEdge = 24, kPadding = 18;
    const Size window = View::shared().getDesignSize();
    const float width = window.width - 2 * kEdge, room = width - 2 * kPadding;
    TextLabel* const name = line(app.name, 17, kInk, {room, 0}, TextAlignment::Center);
    TextLabel* const text = line(app.text, 13, kGrey, {room, 0}, TextAlignment::Center);
    TextLabel* const way = line("Tap to go back to the game.", 12, kInk, {room, 0}, TextAlignment::Center);
    const float height = name->getContentSize().height + text->getContentSize().height +
                         way->getContentSize().height + 4 * kPadding;

    Node* const all = ColorLayer::create({20, 24, 32, 170}, window.width, window.height);
    all->addChild(box({kEdge, (window.height - height) / 2, width, height}, {252, 252, 250}, 255));
    float top = (window.height + height) / 2 - kPadding;
    for (TextLabel* const label : {name, text, way}) {
        label->setAnchorPoint({0.5f, 1});
        label->setPosition(window.width / 2, top);
        top -= label->getContentSize().height + kPadding;
        all->addChild(label);
    }
    return all;
}

Node* Overlay::buildPage(const device::WebPanel& panel) {
    const Rect place = toPoints(panel.rectangle);
    Node* const page = Node::create();
    page->setPosition(place.origin);
    ColorLayer* const paper = ColorLayer::create({252, 252, 250, 255}, place.size.width, place.size.height);
    page->addChild(paper);

    Clip* const inside = Clip::create({place.size.width, std::max(place.size.height - kBarHeight, 0.0f)});
    Node* const text = Node::create();
    inside->addChild(text);
    page->addChild(inside);
    float down = kMargin;
    std::vector<Link> links;
    for (const std::string& paragraph : paragraphsOf(stateOf(panel))) {
        const std::size_t mark = paragraph.rfind(PageLoader::kLinkMark);
        const bool isLink = mark != paragraph.npos && paragraph.find("://", mark) != paragraph.npos;
        const float width = place.size.width - 2 * kMargin;
        Node* const piece = isLink ? linkButton(paragraph.substr(0, mark), width)
                                   : line(paragraph.empty() ? " " : paragraph, 12, kInk, {width, 0});
        if (isLink) links.push_back({piece, paragraph.substr(mark + PageLoader::kLinkMark.size())});
        piece->setAnchorPoint({0, 1});
        piece->setPosition(kMargin, -down);
        text->addChild(piece);
        down += piece->getContentSize().height;
    }
    const float room = inside->getContentSize().height;
    text->setPosition(0, room);
    scrolls_[panel.serial] = {0, std::max(down + kMargin - room, 0.0f), text, room, std::move(links)};

    ColorLayer* const bar = ColorLayer::create({226, 230, 236, 255}, place.size.width, kBarHeight);
    bar->setPosition(0, place.size.height - kBarHeight);
    Clip* const address = Clip::create({place.size.width - 2 * kMargin, kBarHeight});
    address->setPosition(kMargin, 0);
    TextLabel* const url = line(panel.url, 11, kGrey);
    url->setAnchorPoint({0, 0.5f});
    url->setPosition(0, kBarHeight / 2);
    address->addChild(url);
    bar->addChild(address);
    page->addChild(bar);
    return page;
}

std::uint64_t Overlay::pageAt(Point pixel) const {
    const auto& pages = phone_.screen.webViews;
    const auto found = std::find_if(pages.rbegin(), pages.rend(), [&](const device::WebPanel& page) {
        const device::Rectangle& place = page.rectangle;
        return page.enabled && Rect(place.x, place.y, place.width, place.height).containsPoint(pixel);
    });
    return found == pages.rend() ? 0 : found->serial;
}

void Overlay::scrollPage(std::uint64_t page, float pixels) {
    const auto found = scrolls_.find(page);
    if (found == scrolls_.end()) return;
    Scroll& scroll = found->second;
    scroll.offset = std::clamp(scroll.offset + pixels / View::shared().getScale(), 0.0f, scroll.most);
    scroll.text->setPositionY(scroll.top + scroll.offset);
}

std::string Overlay::linkAt(std::uint64_t page, Point pixel) const {
    const auto found = scrolls_.find(page);
    if (found == scrolls_.end()) return "";
    const Point point = View::shared().pixelsToPoints(pixel);
    const Node* const inside = found->second.text->getParent();
    const auto holdsPoint = [&](const Node* node) {
        return Rect({}, node->getContentSize()).containsPoint(node->convertToNodeSpace(point));
    };
    for (const Link& link : found->second.links)
        if (holdsPoint(inside) && holdsPoint(link.button)) return link.address;
    return "";
}

}  // namespace phone::window
