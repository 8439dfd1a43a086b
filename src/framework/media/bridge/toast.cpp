#include "framework/media/bridge/toast.h"

#include "framework/media/bridge/java_call.h"

namespace tamselApp::ui {

void QXToast::showMessage(const char* text, ANCHOR_POS anchor, SHOW_TIME time) {
    tamselBase::Java::call("QXToastManager", "showMessage", "(Ljava/lang/String;II)V", text, jint{anchor},
                           jint{time});
}

}  // namespace tamselApp::ui
