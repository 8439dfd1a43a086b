// The ScreenFrame for quest and room screens. Add the screen's content at z-order 0.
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
