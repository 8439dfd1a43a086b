// Developer tools for the battle: a page of the developer menu, and an overlay that draws the physics shapes.
// Part of the library, but not used by this game.
#pragma once

#include <box2d/b2_draw.h>

#include "app/debug/debug_data.h"
#include "app/debug/debug_layer.h"

// Defines only the menu items. The tool that opens the layer handles them.
class BattleSceneDebugLayer : public DebugLayer {
public:
    static BattleSceneDebugLayer* create() { return DebugLayer::create<BattleSceneDebugLayer>(); }

    void changeMenuItemLabel_ImmediateInspiration(const DebugData& data);
    void changeMenuItemLabel_FixInspirationEffect(const DebugData& data);

private:
    void setItems() override;
};

namespace Debug {

// Draws only solid shapes and segments. Pass an instance to the world's SetDebugDraw, and call the world's
// DebugDraw from the `draw` function of any node.
class clsBox2DDebugDraw : public b2Draw, public engine::Node {
public:
    static clsBox2DDebugDraw* create();

    void DrawSolidPolygon(const b2Vec2* vertices, int32 count, const b2Color& color) override;
    void DrawSolidCircle(const b2Vec2& centre, float radius, const b2Vec2& axis,
                         const b2Color& color) override;
    void DrawSegment(const b2Vec2& from, const b2Vec2& to, const b2Color& color) override;

    void DrawPolygon(const b2Vec2*, int32, const b2Color&) override {}
    void DrawCircle(const b2Vec2&, float, const b2Color&) override {}
    void DrawTransform(const b2Transform&) override {}
    void DrawPoint(const b2Vec2&, float, const b2Color&) override {}
};

}  // namespace Debug
