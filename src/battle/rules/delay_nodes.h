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

#include "app/widgets/zqss_player.h"
#include "battle/rules/battle_unit_data.h"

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
    // One that is taken away with its parent holds nothing back any more.
    void cleanUp() override;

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

// A falling unit's last words, in a balloon.
class BattleDelayPoem : public BattleDelayNode, public ZQSSPlayerDelegate {
public:
    void setup(const std::string& text, engine::Point position);
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
    void onPlayEnd(SSPlayer*, SSPlayEndEventArgs*) override { remove(); }

private:
    void updateDelay(float seconds) override;
    void showLines();
    void animateLinesOut();

    std::string text_;
    engine::Point balloonPosition_;
    bool started_ = false;
};

// Shows a blow on a wall half a second late.
class BattleDelayWallBreak : public BattleDelayNode {
public:
    void setup(BattleUnitData* attacker, BattleUnitData* wall, int remainingHp, bool noHitEffect);
    const BattleUnitData* wall() const { return wall_.get(); }
    int remainingHp() const { return remainingHp_; }

private:
    void updateDelay(float seconds) override;

    engine::Ref<BattleUnitData> attacker_, wall_;
    int remainingHp_ = 0;
    bool noHitEffect_ = false;
    float countdown_ = 0.5f;
};

// Makes pieces that grow out of the floor, and is finished when the first of them shows.
class BattleDelayMaking : public BattleDelayNode {
public:
    void requestEnd() { state_ = State::Done; }

protected:
    static constexpr float kLeadTime = 1;

    // Seconds from the end of the delay to the end of that animation; `duration` remembers them.
    static void measure(const char* animation, float& duration);
    // Hides the piece until the cue of its animation, which may be null.
    void hideUntilCue(BattleUnitData* piece, ZQSSPlayer* animation, float rotation);

private:
    enum class State { Waiting, Playing, Done };

    virtual void makePieces() = 0;
    void updateDelay(float seconds) override;

    State state_ = State::Waiting;
    float leadTime_ = kLeadTime;
    bool awaitsPiece_ = false;
};

class BattleDelayWallMaking : public BattleDelayMaking {
public:
    void setup(kBattleKind kind, kWallTrapKind wallKind, int count);
    float getUpdateTime() const override { return s_animTime; }

private:
    void makePieces() override;
    void makeWall(int index);

    static inline float s_animTime = 0;
    kBattleKind kind_{};
    kWallTrapKind wallKind_{};
    int count_ = 0;
};

class BattleDelayTrapMaking : public BattleDelayMaking {
public:
    void setup(kBattleKind kind, kTrapShape shape, kWallTrapKind trapKind, int count);
    float getUpdateTime() const override { return s_animTime; }

private:
    void makePieces() override;

    static inline float s_animTime = 0;
    kBattleKind kind_{};
    kTrapShape shape_{};
    kWallTrapKind trapKind_{};
    int count_ = 0;
};
