#include "app/requests/room_refusals.h"

#include "app/requests/tell_player.h"

namespace rooms {

std::string joinTexts(std::initializer_list<int> texts) {
    std::string joined;
    for (const int text : texts) joined += LanguageManager::getStr(text);
    return joined;
}

std::string textOf(int refusal) {
    switch (refusal) {
        case kHostHasLeft:
            return joinTexts({189, kRoomText, 190, kRoomText, 191});
        case kTooFewMembers:
            return joinTexts({192});
        case kDisbanded:
            return joinTexts({193, kRoomText, 194, kLeavingText});
        case kWrongNumber:
            return joinTexts({kRoomText, 195, kLeavingText});
        case kRecruitingIsOver:
            return joinTexts({kRoomText, 196, kLeavingText});
        case kBadPosition:
            return joinTexts({197, kLeavingText});
        case kNoSuchRoom:
            return joinTexts({198, kRoomText, 199, kLeavingText});
        case kUnitBoxFull:
            return joinTexts({1101});
        case kSkillBoxFull:
            return joinTexts({1102});
        default:
            return joinTexts({kTextConnectionError});
    }
}

}  // namespace rooms
