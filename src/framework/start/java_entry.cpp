// What the phone's Java part calls on the framework as a whole.
#include "framework/core/io/directory.h"
#include "framework/core/platform/android_platform.h"
#include "framework/media/sound/device.h"
#include "framework/start/framework_start.h"

using tamselBase::Sound::Device;

extern "C" {

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_initNativeContext(JNIEnv* environment, jclass,
                                                                                  jobject activity) {
    // A program may run one phone after another: the new one finds nothing of the old one's.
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
