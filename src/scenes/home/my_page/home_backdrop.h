// Returns the background picture of the home screen for the current time of day. The preceding loading screen
// shows the same picture, to avoid a dark frame in between.
#pragma once

#include "app/scene/quest_ui_util.h"

inline const char* homeBackdropOfTheHour() {
    const QuestUIUtil::BG_TIME time = QuestUIUtil::getCurrentBGTime();
    if (time == QuestUIUtil::kNight) return "myp_bg_001_v_2_1_0.png";
    return time == QuestUIUtil::kDay ? "myp_bg_002_v_2_1_0.png" : "myp_bg_003_v_2_1_0.png";
}
