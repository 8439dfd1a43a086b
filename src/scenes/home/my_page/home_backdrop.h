// The terrace behind home, in the light of the hour. The loader shows it too, so that the way home is never
// dark.
#pragma once

#include "app/scene/quest_ui_util.h"

inline const char* homeBackdropOfTheHour() {
    const QuestUIUtil::BG_TIME time = QuestUIUtil::getCurrentBGTime();
    if (time == QuestUIUtil::kNight) return "myp_bg_001_v_2_1_0.png";
    return time == QuestUIUtil::kDay ? "myp_bg_002_v_2_1_0.png" : "myp_bg_003_v_2_1_0.png";
}
