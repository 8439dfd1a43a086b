// The words for how long an event or a special stage still lasts, now. None counts below 0, and an end that
// is 30 days away or more is not told at all.
#pragma once

#include <string>

#include "client/quests/quest_event_data.h"

// "2 hr left". Empty on any other weekday than the event's.
std::string timeLeftOf(const NormalStageEvent& event);
// "3 d left"
std::string timeLeftOf(const SpecialStageEvent& event);
// "3 day(s) left until end"
std::string timeLeftOf(const SpecialStageCondition& condition);
