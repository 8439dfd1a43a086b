// What the phone's Java part calls on the game.
#include "application/app_delegate.h"
#include "engine/base/notification_center.h"
#include "engine/draw/view.h"
#include "engine/scene/director.h"
#include "framework/media/picture/border.h"
#include "phone/java/jni.h"

using namespace engine;

extern "C" {

// The phone gives the surface: first to start with, then each time after its GL context was lost.
JNIEXPORT void JNICALL rendererInit(JNIEnv*, jobject, jint width, jint height) {
    View::shared().setFrameSize(float(width), float(height));
    if (Application::shared()) {
        Director::shared().reloadGraphics();
        NotificationCenter::shared().post(kEventComeToForeground);
        tamselBase::QVBorder::shared()->reloadTextures();
        return;
    }
    static AppDelegate application;
    Application::setShared(&application);
    application.applicationDidFinishLaunching();
}

// A page that fails to load stays blank.
JNIEXPORT jstring JNICALL
Java_jp_co_kolvan_util_config_AppConfigure_getWebViewErrorTemplate(JNIEnv* environment, jclass) {
    return environment->NewStringUTF("");
}
}
