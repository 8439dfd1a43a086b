// JNI entry points of the framework.
#include "framework/core/io/directory.h"
#include "framework/core/platform/android_platform.h"
#include "framework/media/sound/device.h"
#include "framework/start/framework_start.h"

using tamselBase::Sound::Device;

extern "C" {

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_initNativeContext(JNIEnv* environment, jclass,
                                                                                  jobject activity) {
    // A test process may simulate several phones, one after another. Clear any state that the previous phone
    // has left behind.
    tamselBaseTerminateGlobals(nullptr);
    Device::terminate();

    JavaVM* vm = nullptr;
    environment->GetJavaVM(&vm);
    QV_android_init(vm, activity,
                    {.initializeSound = [] { Device::initialize(); },
                     .prepareFolders = tamselBase::IO::prepareAppFolders});
    tamselBaseInitializeGlobals(vm);
}

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_abort(JNIEnv*, jclass) {}

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_enterAudioSilentMode(JNIEnv*, jclass) {
    Device::getDevice()->enterSilentMode();
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_leaveAudioSilentMode(JNIEnv*, jclass) {
    Device::getDevice()->leaveSilentMode();
}
}
