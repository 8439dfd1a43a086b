// What lets a scene read like its screen: each thing is made, placed and added in one line.
//
//     screen::addPicture(this, "maintenance.png", {.at = screen::centre(), .tag = kBackground});
//     screen::addLabel(this, text, {.size = 12, .color = kBrown}, {.at = {160, 355}, .z = 1});
//     MenuEx* menu = screen::addMenu(this, {.z = 2});
//     screen::addButton(menu, "cmn_btn_reload.png", {this, &MaintenanceScene::reload}, {.at = {160, 85}});
//     screen::after(this, 0.5f, [this] { showMenu(); });
//
// Nothing here answers null: a missing picture is logged and leaves an empty sprite.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "app/widgets/buttons.h"
#include "app/widgets/label.h"
#include "app/widgets/menus.h"

namespace engine {
class BitmapLabel;
}

namespace screen {

// The window, in points.
engine::Size size();
engine::Point centre();
// In the node's own space: where a centred child stands.
engine::Point middleOf(const engine::Node* node);

// Anchors.
inline constexpr engine::Point kTopLeft{0, 1}, kTop{0.5f, 1}, kTopRight{1, 1};
inline constexpr engine::Point kLeft{0, 0.5f}, kMiddle{0.5f, 0.5f}, kRight{1, 0.5f};
inline constexpr engine::Point kBottomLeft{0, 0}, kBottom{0.5f, 0}, kBottomRight{1, 0};

// Where a node stands in its parent. Anchor, scale and tag stay as the node has them unless they are named.
struct Placement {
    engine::Point at{};
    std::optional<engine::Point> anchor{};
    std::optional<float> scale{};
    int z = 0;
    std::optional<int> tag{};
    bool hidden = false;
};

// How a text looks, in the game's font. A look that a screen uses often is a constant at its top.
struct LabelStyle {
    float size = 12;  // as ZQLabelTTF::create takes it
    engine::Color color = engine::kWhite;
    engine::Size box{};
    engine::TextAlignment align = engine::TextAlignment::Center;
    engine::VerticalTextAlignment verticalAlign = engine::VerticalTextAlignment::Top;
    std::optional<engine::Color> shadow{}, stroke{};
    std::optional<float> maxWidth{};
};

void place(engine::Node* parent, engine::Node* node, const Placement& placement);
// Any node; gives it back as what it is, and null for null.
template <class T>
T* add(engine::Node* parent, T* node, const Placement& placement = {}) {
    if (node) place(parent, node, placement);
    return node;
}

// For who places it himself.
engine::Sprite* picture(const std::string& name);
engine::Sprite* addPicture(engine::Node* parent, const std::string& name, const Placement& placement = {});
ZQLabelTTF* addLabel(engine::Node* parent, const std::string& text, const LabelStyle& style,
                     const Placement& placement = {});
// In the font of ranks, coins and counts, which has little more than digits.
engine::BitmapLabel* addNumber(engine::Node* parent, const std::string& text,
                               const Placement& placement = {});
engine::BitmapLabel* addNumber(engine::Node* parent, int number, const Placement& placement = {});
// At the parent's origin, so that its buttons are placed like the parent's own children.
MenuEx* addMenu(engine::Node* parent, const Placement& placement = {});
ZQButton* addButton(engine::Menu* menu, const std::string& name, engine::MenuItem::Handler handler,
                    const Placement& placement = {});

// Switches the layer's touches on, for `touchBegan` and its siblings. A lower priority is asked earlier.
void enableSingleTouches(engine::Layer* layer, std::optional<int> priority = {});

// A step of a sequence, or the end of a motion: UIAnimation::popup(frame, screen::call([this] { ... })).
// It keeps nothing alive but the node that runs it: capture that node, or what outlives it.
engine::FiniteAction* call(std::function<void()> function);
// An action of the node: it waits while the node is off stage, and ends with its clean-up.
engine::Action* after(engine::Node* node, float seconds, std::function<void()> function);

}  // namespace screen
