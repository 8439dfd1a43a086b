// The window that asks the player to confirm giving up. It lists what he would lose: the drops, gold and
// experience so far, and the newly learned skills.
#pragma once

#include <array>

#include "engine/scene/node.h"

class BattleResultData;
class BattleViewContext;

class BattleGiveUpWindowListener {
public:
    virtual ~BattleGiveUpWindowListener() = default;
    virtual void callbackGiveupCancel(engine::Object* sender) = 0;
    virtual void callbackGiveupDecide(engine::Object* sender) = 0;
};

class BattleGiveUpWindow : public engine::Node {
public:
    // The listener may be null.
    static BattleGiveUpWindow* create(BattleViewContext* context, BattleGiveUpWindowListener* listener);

    int getGainUnitNum() const;
    int getGainBoxNum() const;

private:
    void setupGainItemNum(const BattleResultData& result);
    void createWindow(const BattleViewContext& context, const BattleResultData& result);
    void createGainItem(engine::Node* frame, const BattleResultData& result) const;
    void createMenuButton(engine::Node* frame);
    void callbackCancel(engine::Object* sender);
    void callbackGiveup(engine::Object* sender);

    // Units and boxes that the player has gained, counted by rarity.
    std::array<int, 4> units_{};
    std::array<int, 2> boxes_{};
    BattleGiveUpWindowListener* listener_ = nullptr;
};
