// The frame of the quest and room screens. Their content goes at z 0.
#pragma once

#include "app/chrome/screen_frame.h"

inline constexpr ScreenFrame kQuestFrame{.barZ = 2,
                                         .chromeZ = 3,
                                         .sparkleZ = 4,
                                         .footerTag = 2,
                                         .headerTag = 1,
                                         .barTag = 3,
                                         .tab = FooterView::kQuest,
                                         .background = ScreenFrame::kByTimeOfDay,
                                         .sparkle = ScreenFrame::kSparkleWithFooterArea,
                                         .bar = ScreenFrame::kStaticBar};
inline constexpr int kQuestHeaderZ = 1, kAboveQuestFrameZ = 5;
