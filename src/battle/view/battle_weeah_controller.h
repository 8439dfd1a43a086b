// The yell with which a room's members cheer the one who moves: its button, which rises from the footer while
// the turn is another's, and the bubbles over the faces of those who press it.
#pragma once

#include <vector>

#include "engine/scene/node.h"

class BattleSyncData;
class BattleWeeahController;
class ZQButton;
namespace engine {
class Sprite;
}

// Slides between its two places, and yells only while it stands at the shown one.
class BattleWeeahButton : public engine::Object {
public:
    explicit BattleWeeahButton(BattleWeeahController* controller) : mController(controller) {}
    ~BattleWeeahButton() override;

    // The caller puts it into a menu.
    ZQButton* createButton(engine::Sprite* picture);
    void setPosition(engine::Point hidden, engine::Point shown);
    void show(bool shown);
    void showImmediately(bool shown);
    void update(float seconds) override;

private:
    enum class State { Hidden, MovingOut, Shown, MovingIn };

    bool isWanted() const { return mState == State::Shown || mState == State::MovingIn; }
    void enter(State state, float moveTime);
    void pushButtonCallback(engine::Object* sender);

    BattleWeeahController* const mController;  // its owner
    engine::Ref<ZQButton> mButton;
    State mState = State::Hidden;
    engine::Point mHiddenPosition, mShownPosition;
    float mMoveTime = 0;  // seconds that are left
};

class BattleWeeahController : public engine::Node {
public:
    static BattleWeeahController* create();

    // ---- Setting it up
    // The bubbles play on the scene. Without a session nobody hears a yell, and there is none.
    void setScene(engine::Node* scene, BattleSyncData* syncData);
    ZQButton* createButton(engine::Sprite* picture) { return mWeeahButton->createButton(picture); }
    void setButtonPosition(engine::Point hidden, engine::Point shown) {
        mWeeahButton->setPosition(hidden, shown);
    }
    void clearWeeahDrawPoint() { mDrawPoints.clear(); }
    // One for each face, in their order.
    void addWeeahDrawPoint(engine::Point point) { mDrawPoints.push_back(point); }
    // The first counts.
    void setMyUnitFaceIndex(int index);

    // ---- In the battle
    void showWeeahButton(bool shown) { mWeeahButton->show(shown); }
    void showImmediatelyWeeahButton(bool shown) { mWeeahButton->showImmediately(shown); }
    void update(float seconds) override { mWeeahButton->update(seconds); }
    // This player's own. False while his last one still plays.
    bool send();
    // The others' bubbles may overlap. False for a face that is not there.
    bool receive(unsigned faceIndex, bool fromSelf);

private:
    static constexpr int mFaceMask = 3, kNoFace = -1;

    engine::Node* mScene = nullptr;  // its parent
    BattleSyncData* mSyncData = nullptr;
    std::vector<engine::Point> mDrawPoints;
    int mMyFaceIndex = kNoFace;
    const engine::Ref<BattleWeeahButton> mWeeahButton =
        engine::Ref<BattleWeeahButton>::adopt(new BattleWeeahButton(this));
};
