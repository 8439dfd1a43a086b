// The base of a state that only a room's battle has.
#pragma once

#include "battle/engine/multi/battle_context_multi.h"

template <EBattleState kState, class Base = BattleStateBase>
class MultiState : public BattleState<kState, Base> {
protected:
    BattleContextMulti& context() const { return static_cast<BattleContextMulti&>(*this->mContext); }
};
