// A reward as it waits, a soul, a chest or a ticket, and opens to show what it is. The result's pages and the
// summons open them one after another.
#pragma once

#include <cstdint>

#include "app/widgets/zqss_player.h"
#include "battle/rules/battle_clear_result_data.h"
#include "engine/scene/layer.h"

namespace BattleResultParts {

class AppearEndCallbackHandler {
public:
    virtual ~AppearEndCallbackHandler() = default;
    // The icon before has opened.
    virtual void appearEnd() = 0;
};

class NewUnitCallbackHandler {
public:
    virtual ~NewUnitCallbackHandler() = default;
    // The icon of a unit that the player never had has opened.
    virtual void getNewUnit(std::uint64_t userCardId) = 0;
};

// Its parts lie around its position; its size is that of a unit's icon.
class DropIcon : public engine::Layer, public ZQSSPlayerDelegate, public AppearEndCallbackHandler {
public:
    using Kind = int;  // a drop's, by rules/reward_kinds.h
    struct Status {
        std::uint64_t id = 0;         // of a unit, in the player's box
        std::uint64_t contentId = 0;  // of an item or a ticket
        int rarity = 0;               // of a chest
    };

    // Only a unit can be new. Null for another kind, a unit that is not cached, and without its pictures.
    static DropIcon* create(Kind kind, const Status& status, bool isNew);
    static DropIcon* create(const ResultGetItemInfo& item);

    void appear();
    // Shows what it is without a word to anybody; it does not count as opened.
    void fourceAppear();
    bool isAppear() const { return mIsOpened; }
    bool isNew() const { return mIsNew; }

    void appearEnd() override { appear(); }
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs*) override { player->setVisible(false); }

    // Not owned. A new unit tells the second, any other reward the first; once.
    AppearEndCallbackHandler* mAppearEndHandler = nullptr;
    NewUnitCallbackHandler* mNewUnitHandler = nullptr;

private:
    bool buildUnit();
    bool build(engine::Node* item, const char* opening, const char* waiting,
               const SSPlayer::Replacements& pictures);
    void next();

    Status mStatus;
    bool mIsNew = false, mIsOpened = false;
    // Children.
    engine::Node* mItem = nullptr;
    ZQSSPlayer* mOpening = nullptr;
    ZQSSPlayer* mWaiting = nullptr;
};

// The caption of one of the clear's three bonuses, with its reward above it.
class SpecialBonus : public engine::Layer {
public:
    enum class Kind { Clear, Grade, NoContinue };

    // The icon may be null.
    static SpecialBonus* create(Kind kind, DropIcon* icon);
    // Those of its icon. False without one.
    bool appear();
    void fourceAppear();

private:
    DropIcon* mIcon = nullptr;  // a child
};

}  // namespace BattleResultParts
