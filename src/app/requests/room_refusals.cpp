#include "app/requests/room_refusals.h"

#include "app/requests/message_dialogs.h"
#include "client/base/language_manager.h"

namespace rooms {

std::string textOf(int refusal) {
    switch (refusal) {
        case kHostHasLeft:
            return localizedText(189, kRoomText, 190, kRoomText, 191);
        case kTooFewMembers:
            return localizedText(192);
        case kDisbanded:
            return localizedText(193, kRoomText, 194, kLeavingText);
        case kWrongNumber:
            return localizedText(kRoomText, 195, kLeavingText);
        case kRecruitingIsOver:
            return localizedText(kRoomText, 196, kLeavingText);
        case kBadPosition:
            return localizedText(197, kLeavingText);
        case kNoSuchRoom:
            return localizedText(198, kRoomText, 199, kLeavingText);
        case kUnitBoxFull:
            return localizedText(1101);
        case kSkillBoxFull:
            return localizedText(1102);
        default:
            return localizedText(kTextConnectionError);
    }
}

}  // namespace rooms
