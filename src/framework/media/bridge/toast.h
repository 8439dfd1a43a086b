// A short line over the game that goes by itself. GL thread.
#pragma once

namespace tamselApp::ui {

// Every caller passes 0 for both.
enum ANCHOR_POS : int { ANCHOR_POS_DEFAULT = 0 };
enum SHOW_TIME : int { SHOW_TIME_DEFAULT = 0 };

class QXToast {
public:
    static void showMessage(const char* text, ANCHOR_POS anchor, SHOW_TIME time);
};

}  // namespace tamselApp::ui
