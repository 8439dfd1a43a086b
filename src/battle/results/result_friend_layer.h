// The last page: a card for the supporter, or for each of the other players, with a button that asks him for
// friendship. Friends get none. After a battle together it also tells what meeting new people has earned. It
// ends the result when all have been asked, or with OK.
#pragma once

#include <string>
#include <vector>

#include "battle/rules/battle_clear_result_data.h"
#include "client/data/unit_records.h"
#include "engine/nodes/sprite.h"
#include "engine/ui/menu.h"

class BattleResultLayer;
class BattleScreen;

namespace BattleResultParts {

class FriendRequestLayer : public engine::Sprite {
public:
    struct UserParam {
        std::string code, name;
        int level = 0;  // 0 is not shown
    };

    // Null without its pictures.
    static FriendRequestLayer* create(const UserCardInfo& unit, const UserParam& user, BattleScreen* scene);
    bool isRequested() const { return mApproved->isVisible(); }

private:
    bool build(const UserCardInfo& unit, const UserParam& user);
    void requestPushCallback(engine::Object*);

    BattleScreen* mScene = nullptr;
    std::string mUserCode;
    // Children.
    engine::Menu* mMenu = nullptr;
    engine::Sprite* mApproved = nullptr;
};

}  // namespace BattleResultParts

class ResultFriendLayer : public engine::Layer {
public:
    // Null when there is nobody to ask and nothing to tell.
    static ResultFriendLayer* create(BattleScreen* scene, BattleResultLayer* sequencer,
                                     const BattleClearResultData& result);

    void update(float seconds) override;

private:
    using UserParam = BattleResultParts::FriendRequestLayer::UserParam;

    // Both are false when they have nothing to show.
    bool addSupporter(const BattleClearResultData& result);
    bool addOtherPlayers(const BattleClearResultData& result);
    // Gives the card's height; 0 when it can't be made.
    float addCard(const UserCardInfo& unit, const UserParam& user, float y);
    void addOkButton(float y);
    void finishRequestLayer(engine::Object*);

    BattleScreen* mScene = nullptr;                              // which holds the sequencer
    BattleResultLayer* mSequencer = nullptr;                     // which holds this page
    std::vector<BattleResultParts::FriendRequestLayer*> mCards;  // children
};
