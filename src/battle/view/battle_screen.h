// The battle as its views see it. They stand below the scene and the state machine, and know them by these
// two.
#pragma once

#include <string>
#include <vector>

#include "battle/rules/battle_field.h"

class BattleViewController;
namespace engine {
class ColorLayer;
class Sprite;
}  // namespace engine

// The scene: what the view controller hangs into it, and the zoom that it steers.
class BattleScreen : public BattleField {
public:
    static constexpr float kZoomDisabled = -1;  // a mZoomScale: actions move the field layer

    // One frame of the field layer's way to mZoomScale and mZoomPosition.
    virtual void mUpdateZoom() = 0;
    // The result's pages have ended.
    virtual void mRequestUserActiveSkills() = 0;
    // Asks that player for friendship. Nothing is heard of the answer.
    virtual void mSendFellowRequest(const std::string& userCode) = 0;

    // Owned by their parents, null while they are not there.
    engine::ColorLayer* mHeaderMidZLayer = nullptr;
    engine::Sprite* mDialBase = nullptr;
    engine::Sprite* mDialBow = nullptr;

    float mZoomScale = 1;
    engine::Point mZoomPosition;
};

// The context, for the menus and the footer.
class BattleViewContext {
public:
    virtual ~BattleViewContext() = default;

    virtual BattleViewController* getViewController() const = 0;
    virtual const std::vector<std::string>& getMessages() const = 0;
    virtual int getWallBreakLevel() const = 0;
    virtual BattleUnitData* findBoss() const = 0;
};
