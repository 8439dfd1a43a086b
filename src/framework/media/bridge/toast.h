// A toast, which is a short message that appears over the game and disappears by itself. Use this on the GL
// thread only.
#pragma once

namespace tamselApp::ui {

// Only the default values are used.
enum ANCHOR_POS : int { ANCHOR_POS_DEFAULT = 0 };
enum SHOW_TIME : int { SHOW_TIME_DEFAULT = 0 };

class QXToast {
public:
    static void showMessage(const char* text, ANCHOR_POS anchor, SHOW_TIME time);
};

}  // namespace tamselApp::ui
