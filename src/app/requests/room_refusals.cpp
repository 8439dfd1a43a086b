#include "app/requests/room_refusals.h"

#include "app/requests/tell_player.h"
#include "client/base/language_manager.h"

namespace rooms {

std::string textOf(int refusal) {
    switch (refusal) {
        case kHostHasLeft:
            return say(189, kRoomText, 190, kRoomText, 191);
        case kTooFewMembers:
            return say(192);
        case kDisbanded:
            return say(193, kRoomText, 194, kLeavingText);
        case kWrongNumber:
            return say(kRoomText, 195, kLeavingText);
        case kRecruitingIsOver:
            return say(kRoomText, 196, kLeavingText);
        case kBadPosition:
            return say(197, kLeavingText);
        case kNoSuchRoom:
            return say(198, kRoomText, 199, kLeavingText);
        case kUnitBoxFull:
            return say(1101);
        case kSkillBoxFull:
            return say(1102);
        default:
            return say(kTextConnectionError);
    }
}

}  // namespace rooms
