// What an action does a little later, so that the player can follow it. Each is a node that waits, works
// frame by frame and takes itself away; the battle does not go on while one is unfinished.
//
//     auto* const loss = BattleDelayNode::create<BattleDelayMyDamage>();
//     loss->setup(damage);
//     mNode->addChild(loss);
//     loss->start(delay);
#pragma once

#include <string>
#include <vector>

#include "battle/rules/battle_unit_data.h"
#include "engine/scene/node.h"

class BattleDelayNode : public engine::Node {
public:
    // A user flag, set at first: the node also holds back the action's physics, not only its end.
    static constexpr unsigned kBlocking = 1;

    template <class Kind = BattleDelayNode>
    static Kind* create() {
        return engine::createWith<Kind>([](Kind&) { return true; });
    }
    BattleDelayNode();
    ~BattleDelayNode() override;

    void start(float delay);
    void setUserFlags(unsigned flags) { userFlags_ = flags; }
    // It is finished, and leaves at the end of its update.
    void remove() { finished_ = true; }
    // Seconds that its work takes after the delay.
    virtual float getUpdateTime() const { return 0; }
    void update(float seconds) override;

    // The unfinished ones, started or not.
    static int getNodeSize() { return getNodeSizeByUserFlags(0); }
    static int getNodeSizeByUserFlags(unsigned mask);
    static const std::vector<BattleDelayNode*>& getNodeList();

protected:
    virtual void updateDelay(float seconds) { remove(); }

private:
    float delay_ = 0, elapsed_ = 0;
    bool finished_ = false;
    unsigned userFlags_ = kBlocking;
};

// Takes it off the party's HP.
class BattleDelayMyDamage : public BattleDelayNode {
public:
    void setup(int damage) { damage_ = damage; }

private:
    void updateDelay(float seconds) override;

    int damage_ = 0;
};

// Shows an enemy's count again after its animation.
class BattleDelayActionWaitCounterShow : public BattleDelayNode {
public:
    void setup(BattleUnitData* unit) { unit_ = unit; }

private:
    void updateDelay(float seconds) override;

    engine::Ref<BattleUnitData> unit_;
};

// A falling unit's last words.
class BattleDelayPoem : public BattleDelayNode {
public:
    void setup(const std::string& text, engine::Point position);
};

class BattleDelayWallBreak : public BattleDelayNode {
public:
    void setup(BattleUnitData* attacker, BattleUnitData* wall, int remainingHp, bool noHitEffect);
    const BattleUnitData* wall() const { return wall_.get(); }
    int remainingHp() const { return remainingHp_; }

private:
    engine::Ref<BattleUnitData> wall_;
    int remainingHp_ = 0;
};

class BattleDelayWallMaking : public BattleDelayNode {
public:
    void setup(kBattleKind kind, kWallTrapKind wallKind, int count);
};

class BattleDelayTrapMaking : public BattleDelayNode {
public:
    void setup(kBattleKind kind, kTrapShape shape, kWallTrapKind trapKind, int count);
};
