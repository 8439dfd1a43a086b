// What the phone itself shows over the game: web pages, a movie's panel, short notes, the
// store's question, and other apps that the game opened. Drawn with the engine after the game's frame.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/scene/node.h"
#include "phone/device/phone.h"

namespace phone::window {

class Overlay {
public:
    explicit Overlay(const device::Phone& phone) : phone_(phone) {}

    void draw();

    // The web view that takes touches at this pixel of the surface, by its serial; 0: none.
    std::uint64_t pageAt(engine::Point pixel) const;
    // Further down for positive numbers, in pixels.
    void scrollPage(std::uint64_t page, float pixels);
    // The address of the page's link at this pixel of the surface; empty: none.
    std::string linkAt(std::uint64_t page, engine::Point pixel) const;

    enum class StoreButton { cancel, buy };
    // In points, while the store asks.
    static engine::Rect buttonArea(StoreButton button);

private:
    struct Link {
        const engine::Node* button;  // a child of the text
        std::string address;
    };
    // The paragraphs hang from the origin of `text`; gives their height.
    static float addParagraphs(engine::Node* text, const std::string& page, float width,
                               std::vector<Link>& links);

    void build();
    engine::Node* buildPage(const device::WebPanel& panel);
    engine::Node* buildPayment(const device::PaymentPanel& payment) const;
    engine::Node* buildApp(const device::AppPanel& app) const;
    // One of the phone's own texts, in its language.
    std::string translate(const std::string& english) const;

    const device::Phone& phone_;
    engine::Ref<engine::Node> root_;
    std::uint64_t shown_ = 0;  // the phone's changes when it was built
    struct Scroll {
        float offset = 0, maxOffset = 0;  // points
        engine::Node* text = nullptr;
        float top = 0;
        std::vector<Link> links;
    };
    std::map<std::uint64_t, Scroll> scrolls_;
};

}  // namespace phone::window
