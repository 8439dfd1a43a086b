// Which member of a room moves a unit.
#include <optional>

#include "app/widgets/screen.h"
#include "battle/rules/battle_unit_data.h"
#include "client/base/game_data.h"
#include "framework/core/platform/not_built_yet.h"

using namespace Battle;

namespace {

struct SessionState {
    bool isHost = false;  // this player
    bool ownerIsLost = false;
};

// Nothing when there is no session.
std::optional<SessionState> askSession(const std::string& ownerCode) {
    NOT_BUILT_YET("the room's session");
    return std::nullopt;
}

}  // namespace

void BattleUnitData::setOwner(const std::string& userCode) {
    mIsMine = true;
    mOwnerCode = userCode;
    if (!BattleCommonData::isMultiPlay()) return;

    const std::optional<SessionState> session = askSession(userCode);
    if (session && !session->ownerIsLost) {
        mIsMine = userCode == GameData::getInstance()->getUserIdText();
        mOwnerIndex = static_cast<int>(startData().getUserIndex(userCode));
    } else {  // the host stands in
        mIsMine = !session || session->isHost;
        mOwnerCode = startData().getHostUserCode();
        mOwnerIndex = 0;
    }
    mOwnerName = startData().getGuestUserName(mOwnerIndex);
    if (isPlayer()) mAddUserNameLabel(mNode.get());
}

void BattleUnitData::mAddUserNameLabel(engine::Node* node) const {
    screen::addLabel(
        node, mOwnerName, {.size = 10, .stroke = engine::kBlack},
        {.at = {screen::middleOf(node).x, 10}, .anchor = screen::kBottom, .tag = pieceTag::kOwnerName});
}
